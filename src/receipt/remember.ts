/**
 * Computes what follows from a value once. Only for what is frozen, as receipts and rows are as soon as they are
 * stored: a draft or a new object may still change and is computed each time.
 */
export function remember<Key extends object, Value>(compute: (key: Key) => Value): (key: Key) => Value {
  const known = new WeakMap<Key, { readonly value: Value }>();
  return (key) => {
    const found = known.get(key);
    if (found) return found.value;
    const value = compute(key);
    if (Object.isFrozen(key)) known.set(key, { value });
    return value;
  };
}
