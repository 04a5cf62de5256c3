import { styled } from './styled.tsx';

/** A block without rules of its own. */
export const Box = styled('div', {});
