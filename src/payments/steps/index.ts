export { useCash } from './use-cash.ts';
export { useChange } from './use-change.ts';
export { useEcheque } from './use-echeque.ts';
export { useMixed } from './use-mixed.ts';
export { useQR } from './use-qr.ts';
export { useRequiredSum } from './use-required-sum.ts';
