import type { RemoteSettings } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';

export const DEFAULT_LOCAL_MODULE_HOST = 'http://localhost:5995';

/** "login:password" out of its Base64; what can't be read counts as missing. */
function readLogin(auth: string | undefined): string {
  try {
    const bytes = Uint8Array.from(atob(auth ?? ''), (sign) => sign.charCodeAt(0));
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return '';
  }
}

/** The password is for callers alone: it reaches no store, log or text. */
export function getConfigFromRemoteSettings(settings: RemoteSettings['localModuleSettings'], token?: string) {
  const [login = '', ...password] = readLogin(settings?.auth).split(':');
  return { token, login, password: password.join(':'), host: settings?.url };
}

const normalized = new Map<string, string>();

function normalize(host: string): string {
  if (URL.canParse(host)) return new URL(host).href.replace(/\/$/, '');
  logger.error(`Failed to normalize host: ${host}. Using fallback`);
  return `http://${host.replace(/\/$/, '')}`;
}

/** A host as it is shown. Remembered, so that a wrong one is logged once. */
export function normalizeHost(host: string): string {
  const known = normalized.get(host) ?? normalize(host);
  normalized.set(host, known);
  return known;
}
