/** The group separator between the parts of a code. */
export const GS = '\u001D';

/** Stands for the code of a keg, or of another marked position, that has none. */
export const NO_CODE = '0';

/** The code without group separators and without the "è" that a scanner makes of the Data Matrix function character. */
export function removeGSSymbols(code: string): string {
  return code.replaceAll(GS, '').replaceAll('è', '');
}

/** Codes without their separators: the lengths of all parts but the identifiers tell where each one ends. */
const RUN_TOGETHER = [
  /^(01\d{14}21(?:.{6}|.{7}|.{13}))(93.{4})(3103\d{6}|335\d{7})?$/,
  /^(01\d{14}21.{7})(93.{8})$/,
  /^(01\d{14}21.{7})(8005\d{6})(93.{4})?$/,
  /^(01\d{14}21(?:.{13}|.{20}))(91.{4})(92(?:.{44}|.{88}))$/,
];

/**
 * The code as the marking system knows it: some scanners type its function character, which comes first, as "è", and leave
 * out the separators until somebody sets them up.
 */
export function asPrinted(scanned: string): string {
  const code = scanned.replace(/^è+/, '');
  const parts = code.includes(GS) ? undefined : RUN_TOGETHER.map((layout) => layout.exec(code)).find(Boolean);
  return parts ? parts.slice(1).filter(Boolean).join(GS) : code;
}

/** True when the code ends in a net weight, wherever it begins. */
export function isMarkWithWeight(code: string): boolean {
  return /3103\d{6}$/.test(code);
}

/** A pack's barcode in the form of the GTIN that a marking code carries. */
export function extendToGtin(barcode: string): string {
  return barcode.trim().padStart(14, '0');
}

export function createMarkParser(pattern: RegExp, removeGS = true): (code: string) => RegExpExecArray | null {
  return (code) => pattern.exec(removeGS ? removeGSSymbols(code) : code);
}

export function createMarkValidator(pattern: RegExp, removeGS = true): (code: string) => boolean {
  const parse = createMarkParser(pattern, removeGS);
  return (code) => parse(code) !== null;
}
