/** A number of an amount or quantity given as number, text or exact decimal; absent is 0. */
export function toNumber(value: unknown): number {
  const result = Number(value ?? 0);
  if (!Number.isFinite(result)) throw new Error(`Invalid number value: ${value}`);
  return result;
}
