export function arrayToMapGrouppedBy<T, K>(array: readonly T[], grouper: (item: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>();
  for (const item of array) {
    const key = grouper(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** The items of the first list whose key no item of the second has. */
export function subtractArrayBy<T, K>(array1: readonly T[], array2: readonly T[], grouper: (item: T) => K): T[] {
  const taken = new Set(array2.map(grouper));
  return array1.filter((item) => !taken.has(grouper(item)));
}

export function sortBy<T>(arr: readonly T[], fn: (item: T) => number): T[] {
  return arr.toSorted((a, b) => fn(a) - fn(b));
}

/** Cuts a list into `count` consecutive chunks; the last ones may be shorter or empty. */
export function splitArray<T>(array: readonly T[], count: number): T[][] {
  const size = Math.ceil(array.length / count);
  return Array.from({ length: count }, (_, index) => array.slice(index * size, (index + 1) * size));
}

/** The first element of a list that is known to have one. */
export function head<T>(array: readonly T[]): T {
  return array[0] as T;
}

export function safeHead<T>(array: readonly T[]): T | undefined {
  return array[0];
}
