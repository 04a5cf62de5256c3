/** What an object is made from: its fields, without its operations and without what follows from the fields. */
export type FieldsOf<T, Derived extends keyof T = never> = Omit<
  { [K in keyof T as T[K] extends (...args: never) => unknown ? never : K]: T[K] },
  Derived
>;
