export { Input, type InputProps } from './Input.tsx';
export { useInput } from './useInput.ts';
export { useInvalidRequired } from './useInvalidRequired.ts';
export { useMaskedInput } from './useMaskedInput.ts';
