/** Reads one value of a peer's answer or fails with the name of the field that is wrong. */
export type Reader<T> = (value: unknown, name: string) => T;
export type ReadBy<R> = R extends Reader<infer T> ? T : never;

function typed<T>(type: string, isOfType: (value: unknown) => boolean): Reader<T> {
  return (value, name) => {
    if (!isOfType(value)) throw new Error(`${name}: ${value === undefined ? 'missing' : `not ${type}`}`);
    return value as T;
  };
}

export const anything: Reader<unknown> = (value) => value;
export const text: Reader<string> = typed('a text', (value) => typeof value === 'string');
export const flag: Reader<boolean> = typed('a flag', (value) => typeof value === 'boolean');
export const number: Reader<number> = typed('a number', Number.isFinite);
export const whole: Reader<number> = typed('a whole number', Number.isSafeInteger);

export function oneOf<const Values extends readonly unknown[]>(...values: Values): Reader<Values[number]> {
  return typed(`one of ${values.join(', ')}`, (value) => values.includes(value));
}

export function list<T>(item: Reader<T>): Reader<T[]> {
  const array = typed<unknown[]>('a list', Array.isArray);
  return (value, name) => array(value, name).map((entry, index) => item(entry, `${name}[${index}]`));
}

/** A field that may be left out or hold null; both read as null. */
export const nullable =
  <T>(reader: Reader<T>): Reader<T | null> =>
  (value, name) =>
    value === undefined || value === null ? null : reader(value, name);

/** A field that may be left out. */
export const optional =
  <T>(reader: Reader<T>, absent: T): Reader<T> =>
  (value, name) =>
    value === undefined ? absent : reader(value, name);

const object = typed<Record<string, unknown>>(
  'an object',
  (value) => typeof value === 'object' && value !== null && !Array.isArray(value),
);

/** An object of these fields; its other fields are skipped. */
export function record<Fields extends Record<string, Reader<unknown>>>(fields: Fields) {
  return (value: unknown, name: string) => {
    const source = object(value, name);
    const entries = Object.entries(fields).map(([key, reader]) => [key, reader(source[key], `${name}.${key}`)]);
    return Object.fromEntries(entries) as { [Key in keyof Fields]: ReadBy<Fields[Key]> };
  };
}

/** A record whose fields all hold the same, under whatever names. */
export function valuesOf<T>(reader: Reader<T>): Reader<Record<string, T>> {
  return (value, name) => {
    const source = object(value, name);
    return Object.fromEntries(Object.entries(source).map(([key, part]) => [key, reader(part, `${name}.${key}`)]));
  };
}

/** Checks these fields and gives the object as it came, with all that travels along in it. */
export function having<T extends object>(fields: { [Key in keyof T]?: Reader<T[Key] | null> }): Reader<T> {
  const readers = Object.entries(fields as Record<string, Reader<unknown>>);
  return (value, name) => {
    const source = object(value, name);
    for (const [key, reader] of readers) reader(source[key], `${name}.${key}`);
    return value as T;
  };
}

export function readJson<T>(reader: Reader<T>, json: string): T {
  return reader(JSON.parse(json), 'answer');
}

/** Nothing for an answer that can't be read. */
export function tryReadJson<T>(reader: Reader<T>, json: string): T | undefined {
  try {
    return readJson(reader, json);
  } catch {
    return undefined;
  }
}
