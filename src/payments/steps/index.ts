export { useCash } from './useCash.ts';
export { useChange } from './useChange.ts';
export { useEcheque } from './useEcheque.ts';
export { useMixed } from './useMixed.ts';
export { useQR } from './useQR.ts';
export { useRequiredSum } from './useRequiredSum.ts';
