import { styled } from '../styles/index.ts';

export const Textarea = styled('textarea', { font: 'inherit' });
