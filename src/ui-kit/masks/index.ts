export { ipMask, portMask } from './masks.ts';
