import { enableMapSet, Immer } from 'immer';

enableMapSet(); // an order's receipt holds the map of what is reserved for it

const { produce: update } = new Immer({ autoFreeze: true });

/** A receipt or row as a recipe sees it: its fields, and the fields of its rows, can be set. */
export type Editable<T> = {
  -readonly [K in keyof T]: T[K] extends readonly (infer Row extends object)[] ? Editable<Row>[] : T[K];
};

/**
 * The one way in which receipts and rows change: edits a draft and answers the changed copy, of the same class. Items,
 * product snapshots, counters and payments are replaced as whole values.
 */
export function produce<T extends object>(base: T, recipe: (draft: Editable<T>) => void): T {
  return update(base, (draft) => {
    recipe(draft as Editable<T>);
  });
}

/** The copy of a receipt or row that has these fields instead of its own. */
export function withFields<T extends object>(base: T, fields: Partial<T>): T {
  return produce(base, (draft) => void Object.assign(draft, fields));
}
