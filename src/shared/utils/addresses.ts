/** An address as typed, in its normal form: with a scheme, without a last slash. */
export function normalizeHost(host: string, protocol: string): string {
  const address = /^[a-z][a-z\d+.-]*:\/\//i.test(host) ? host : `${protocol}://${host}`;
  return (URL.canParse(address) ? new URL(address).href : address).replace(/\/$/, '');
}

export function isValidIp(value: string | null | undefined): boolean {
  const parts = value?.split('.') ?? [];
  return parts.length === 4 && parts.every((part) => /^(0|[1-9]\d{0,2})$/.test(part) && Number(part) <= 255);
}

export function isValidPort(value: string | null | undefined): boolean {
  return /^\d+$/.test(value ?? '') && Number(value) >= 1 && Number(value) <= 65535;
}

/** True for a name or number of a computer, with or without a port, and nothing around it. */
export const isHost = (text: string) => !/[\s/?#@\\]/.test(text) && URL.canParse(`https://${text}`);
