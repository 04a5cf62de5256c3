/** Writes a text to the system's clipboard without waiting, then tells how it went. */
export function copyToClipboard(
  text: string,
  resolveCopying: () => void,
  rejectCopying: (message: string) => void,
): void {
  navigator.clipboard.writeText(text).then(
    () => resolveCopying(),
    (error: Error) => rejectCopying(error.message),
  );
}
