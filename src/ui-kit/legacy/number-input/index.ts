export { NumberInput } from './NumberInput.tsx';
export { PercentInput } from './PercentInput.tsx';
export { PriceInput } from './PriceInput.tsx';
