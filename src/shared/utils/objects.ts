export function isNil(value: unknown): value is null | undefined {
  return value === null || value === undefined;
}

export function isNotNil<T>(value: T): value is NonNullable<T> {
  return !isNil(value);
}

export function isPositiveInteger(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) > 0;
}

/** Whether bit `n` (0 is the lowest) of a 32-bit integer is 1. */
export function isBitSet(flags: number, n: number): boolean {
  return ((flags >>> n) & 1) === 1;
}

/**
 * Copies every field of a parameter record onto an object under construction, also fields that its class doesn't
 * declare. A subclass writes the fields that it only types with `declare`, or they are set to absent afterwards.
 */
export function copyFields<T extends object, S extends object>(target: T, source: S | null | undefined): T & S {
  return Object.assign(target, source) as T & S;
}

export function mapValues<Key extends string, From, To>(
  record: Readonly<Record<Key, From>>,
  change: (value: From) => To,
): Record<Key, To> {
  const entries = Object.entries<From>(record).map(([key, value]) => [key, change(value)]);
  return Object.fromEntries(entries) as Record<Key, To>;
}

/** All leaves of a nested record under their dotted paths. */
export function flattenObject(obj: object, prefix = ''): Record<string, unknown> {
  const flat: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(obj)) {
    const path = prefix ? `${prefix}.${key}` : key;
    if (typeof value === 'object' && value !== null) Object.assign(flat, flattenObject(value, path));
    else flat[path] = value;
  }
  return flat;
}

/** Computes `value` at the first read and keeps it; after a failure the next read tries again. */
export function lazy<T>(func: () => T): { readonly value: T } {
  let kept: { value: T } | undefined;
  return {
    get value() {
      kept ??= { value: func() };
      return kept.value;
    },
  };
}

/** Closes a choice over known values: what TypeScript doesn't take as `never` here is a forgotten case. */
export function failUnknownValue(_value: never, message: string | Error): never {
  throw typeof message === 'string' ? new Error(message) : message;
}

export function getPossiblyRejectedResult<T>(promiseResult: PromiseSettledResult<T>): T | unknown {
  return promiseResult.status === 'fulfilled' ? promiseResult.value : promiseResult.reason;
}

/** The bytes before the first zero byte, on the same memory. */
export function reinterpretUntilZeros(buffer: Uint8Array): Uint8Array {
  const end = buffer.indexOf(0);
  return end === -1 ? buffer : buffer.subarray(0, end);
}

export const NOT_IMPLEMENTED = new Error('Method not implemented.');

export function NOT_IMPLEMENTED_FN(..._args: unknown[]): never {
  throw new Error('Method not implemented.');
}

export function NOT_SUPPORTED_FN(..._args: unknown[]): never {
  throw new Error('Операция не поддерживается драйвером');
}
