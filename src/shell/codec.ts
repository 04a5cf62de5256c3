/**
 * Values as text between a page and the main process. Absent stays apart from null, though a record may lose the name of
 * an absent field; byte arrays and every number arrive as they were. A function or an object with behaviour fails the call
 * instead of vanishing from it.
 */
export function encode(value: unknown): string {
  return isJson(value) ? `j${JSON.stringify(value)}` : `x${JSON.stringify(escapeValue(value))}`;
}

export function decode(text: string): unknown {
  const value: unknown = JSON.parse(text.slice(1));
  return text[0] === 'j' ? value : restore(value);
}

/** The key that marks an escaped value; a record that has it itself is escaped as well. */
const MARK = '$';

type Escaped = { [MARK]: 'absent' | 'number' | 'bytes' | 'record'; value?: unknown };

/** True when JSON alone keeps the value; fails for what no text can carry. */
function isJson(value: unknown): boolean {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return true;
    case 'number':
      return Number.isFinite(value);
    case 'undefined':
      return false;
    case 'object': {
      if (value === null) return true;
      if (value instanceof Uint8Array) return false;
      const prototype: unknown = Object.getPrototypeOf(value);
      if (prototype !== Object.prototype && prototype !== null && !Array.isArray(value)) {
        throw new TypeError(`An object of the kind ${value.constructor?.name} cannot leave its process`);
      }
      // JSON leaves an absent field out: the rows of a receipt have several each.
      const parts = Array.isArray(value) ? value : Object.values(value).filter((field) => field !== undefined);
      let plain = !(MARK in value);
      // Looks at every part, also behind one that needs escaping: a function may stand there.
      for (const part of parts) plain = isJson(part) && plain;
      return plain;
    }
    default:
      throw new TypeError(`A ${typeof value} cannot leave its process`);
  }
}

function escapeValue(value: unknown): unknown {
  if (value === undefined) return { [MARK]: 'absent' } satisfies Escaped;
  if (typeof value === 'number' && !Number.isFinite(value)) return { [MARK]: 'number', value: String(value) };
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return Array.from(value, escapeValue);
  if (value instanceof Uint8Array) return { [MARK]: 'bytes', value: toBase64(value) } satisfies Escaped;
  const fields = Object.fromEntries(Object.entries(value).map(([key, field]) => [key, escapeValue(field)]));
  return MARK in value ? ({ [MARK]: 'record', value: fields } satisfies Escaped) : fields;
}

function restore(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(restore);
  if (!(MARK in value)) return restoreFields(value);
  const escaped = value as Escaped;
  switch (escaped[MARK]) {
    case 'absent':
      return undefined;
    case 'number':
      return Number(escaped.value);
    case 'bytes':
      return fromBase64(escaped.value as string);
    case 'record':
      return restoreFields(escaped.value as object);
  }
}

const restoreFields = (fields: object) =>
  Object.fromEntries(Object.entries(fields).map(([key, field]) => [key, restore(field)]));

function toBase64(bytes: Uint8Array): string {
  let text = '';
  // A call takes only so many arguments.
  for (let start = 0; start < bytes.length; start += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  }
  return btoa(text);
}

const fromBase64 = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
