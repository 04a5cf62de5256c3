/** The group separator between the parts of a code. */
export const GS = '\u001D';

/** Stands for the code of a keg, or of another marked position, that has none. */
export const NO_CODE = '0';

/** The code without group separators and without the "è" that a scanner makes of the Data Matrix function character. */
export function removeGSSymbols(code: string): string {
  return code.replaceAll(GS, '').replaceAll('è', '');
}

/** The code as the marking system knows it: some scanners type its function character, which comes first, as "è". */
export const withoutFunctionSign = (code: string): string => code.replace(/^è+/, '');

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
