export { Chip, Chips } from './Chips.tsx';
