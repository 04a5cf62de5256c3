export { Input, type InputProps } from './Input.tsx';
export { useInput } from './use-input.ts';
export { useInvalidRequired } from './use-invalid-required.ts';
export { useMaskedInput } from './use-masked-input.ts';
