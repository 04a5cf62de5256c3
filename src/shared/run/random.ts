/** A whole number from `min` to `max`, both included. */
export const randomInt = (min: number, max: number) => Math.floor(Math.random() * (max - min + 1)) + min;

/** The value of one member, each as likely as the others. */
export function randomEnum<T>(enumeration: Readonly<Record<string, T>>): T {
  const values = Object.values(enumeration);
  return values[randomInt(0, values.length - 1)]!;
}

/** The member names in random order. */
export function shuffleEnumKeys<T extends object>(enumeration: T): (keyof T & string)[] {
  const keys = Object.keys(enumeration) as (keyof T & string)[];
  for (let last = keys.length - 1; last > 0; last--) {
    const other = randomInt(0, last);
    [keys[last], keys[other]] = [keys[other]!, keys[last]!];
  }
  return keys;
}
