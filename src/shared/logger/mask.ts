/** A field whose name holds one of these words is a secret, whatever stands around the word. */
const SECRET_WORDS = ['password', 'passwd', 'token', 'secret', 'authorization', 'api-?key', 'cookie', 'credential'];
/** A buyer's contact is nobody's business but the register's. */
const CONTACT_WORDS = ['phone', 'e-?mail'];
const MASKED_WORDS = [...SECRET_WORDS, ...CONTACT_WORDS].join('|');
const MASK = '***';

const secretName = new RegExp(`^auth$|${MASKED_WORDS}`, 'i');
// Bodies and addresses are often logged as one text: {"password":"…"}, &token=… A time is none: credentials_checked=12ms
const secretInText = new RegExp(
  String.raw`((?:\bauth|(?:${MASKED_WORDS})[\w-]{0,40})\\*["']?\s*[:=]\s*(?:(?:basic|bearer)\s+)?\\*["']?)(?!\d+ms\b)[^"'\\&,;\s}]+`,
  'gi',
);
const authorisation = /\b(basic|bearer)\s+[\w+/=.~-]{8,}/gi;

export const isSecretName = (name: string) => secretName.test(name);

const maskText = (text: string) => text.replace(secretInText, `$1${MASK}`).replace(authorisation, `$1 ${MASK}`);

/** A plain copy that can be written and shown: without secrets, with errors as records, whatever was handed in. */
export function maskSecrets(value: unknown): unknown {
  const ancestors = new Set<object>();

  function fieldOf([name, field]: [string, unknown]): [string, unknown] {
    const secret = isSecretName(name) && (typeof field === 'string' || typeof field === 'number');
    return [name, secret && field !== '' ? MASK : plain(field)];
  }

  // An answer from outside may hold a "__proto__": assigned, that would keep the whole record from leaving the page.
  const fields = (record: object) => Object.fromEntries(Object.entries(record).map(fieldOf));

  function errorFields(error: Error) {
    const { name, message, stack = '', cause } = error;
    const reason = cause === undefined ? {} : { cause: plain(cause) };
    return { name, message: maskText(message), stack: maskText(stack), ...reason, ...fields(error) };
  }

  function plain(part: unknown): unknown {
    if (typeof part === 'string') return maskText(part);
    if (typeof part === 'bigint' || typeof part === 'symbol') return String(part);
    if (typeof part === 'function') return '[function]';
    if (typeof part !== 'object' || part === null) return part;
    if (ArrayBuffer.isView(part) || part instanceof ArrayBuffer) return `[${part.byteLength} bytes]`;
    // A page's element leads to everything that the page has drawn.
    if ('nodeType' in part) return String(part);
    if (ancestors.has(part)) return '[above]';
    ancestors.add(part);
    const copy = copyOf(part);
    ancestors.delete(part);
    return copy;
  }

  function copyOf(part: object): unknown {
    if (part instanceof Error) return errorFields(part);
    if ('toJSON' in part && typeof part.toJSON === 'function') return plain(part.toJSON());
    if (part instanceof Map || part instanceof Set) return [...part].map(plain);
    return Array.isArray(part) ? part.map(plain) : fields(part);
  }

  return plain(value);
}
