/** The nearest row that a list of this length has. */
export const clampRow = (value: number, length: number) => Math.max(0, Math.min(length - 1, value));

/** Where a step leads: it stops at both ends, and without a current row it begins at the first. */
export function nextRowIndex(current: number | undefined, step: number, length: number): number | undefined {
  if (length <= 0) return undefined;
  return current === undefined ? 0 : clampRow(current + step, length);
}
