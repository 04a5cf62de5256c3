/** A number of an amount or quantity given as number, text or exact decimal; absent is 0. */
export function toNumber(value: unknown): number {
  const result = Number(value ?? 0);
  if (!Number.isFinite(result)) throw new Error(`Invalid number value: ${value}`);
  return result;
}

/** The whole number that a text is, in any notation; nothing for other texts. */
export function toIntOrUndefined(value: string | undefined): number | undefined {
  const result = value?.trim() ? Number(value) : Number.NaN;
  return Number.isInteger(result) ? result : undefined;
}
