/** The failure's own message, without what the ways between processes put in front of it. */
export function normalizeBusErrorMessage(text: string): string {
  return text
    .replace(/^Error invoking remote method '[^']*':\s*/, '')
    .replace(/^(?:Error:\s*)+/, '')
    .trim();
}

export function normalizeBusError(failure: unknown): Error {
  return new Error(normalizeBusErrorMessage(failure instanceof Error ? failure.message : String(failure)));
}
