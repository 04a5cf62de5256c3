/** The SHA-512 digest of a text in lower-case hexadecimal. */
export async function sha512(str: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-512', new TextEncoder().encode(str));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** A short hash that peers compute the same way; not for secrets. */
export function simpleStringHash(str: string): string {
  let hash = 0;
  for (let index = 0; index < str.length; index++) hash = (Math.imul(hash, 31) + str.charCodeAt(index)) | 0;
  return Math.abs(hash).toString(16);
}
