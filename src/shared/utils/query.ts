export interface QueryOptions {
  /** A list is `a[0]=x&a[1]=y`, or `a=x&a=y` when its name is repeated. */
  arrayFormat?: 'indices' | 'repeat';
}

function toPairs(name: string, value: unknown, options: QueryOptions): [name: string, value: string][] {
  if (value === undefined) return [];
  if (value === null || typeof value !== 'object') return [[name, String(value ?? '')]];
  const isRepeated = Array.isArray(value) && options.arrayFormat === 'repeat';
  return Object.entries(value).flatMap(([key, inner]) =>
    toPairs(isRepeated ? name : `${name}[${key}]`, inner, options),
  );
}

/** Adds a query to a path; an empty record leaves a bare "?". */
export function combinePathAndParams(path: string, params?: object | null, options: QueryOptions = {}): string {
  if (!params) return path;
  const pairs = Object.entries(params).flatMap(([name, value]) => toPairs(name, value, options));
  return `${path}?${new URLSearchParams(pairs).toString().replaceAll('+', '%20')}`;
}
