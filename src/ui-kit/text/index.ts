export { Text, type TextVariant } from './Text.tsx';
