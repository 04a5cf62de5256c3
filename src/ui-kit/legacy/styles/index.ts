export { Box } from './Box.ts';
export { config, keyframes, type Style } from './rules.ts';
export { css, type StyledProps, styled } from './styled.tsx';
export { tokens } from './tokens.ts';
