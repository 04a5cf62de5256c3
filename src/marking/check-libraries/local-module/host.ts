const DEFAULT_HOST = 'http://localhost:5995';
const DEFAULT_PORT = '5995';

/** The module's address from what was typed into the settings; anything that isn't one means this workstation. */
export function correctHostIfNeeded(host: string | null | undefined, logInfo: (text: string) => void) {
  if (!host) return DEFAULT_HOST;
  const match = /^(?:(https?):\/\/)?([A-Za-z0-9.-]+)(?::(\d+))?\/?$/.exec(host);
  if (match) return `${match[1] ?? 'http'}://${match[2]}:${match[3] ?? DEFAULT_PORT}`;
  logInfo(`Адрес локального модуля «${host}» не распознан, используется ${DEFAULT_HOST}`);
  return DEFAULT_HOST;
}
