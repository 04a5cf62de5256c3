/*
 * Holds what the open code dialog has gathered and sends it off on submit. The setters fill three
 * stores, reset empties them on unmount, and sample turns their current state into one addition
 * for submitFx. The dialog must put its handler into submitFx before the first submit.
 */
import { createEffect, createEvent, createStore, sample } from 'effector';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { showAlert } from '#ui-kit/index.ts';

/**
 * mrc and partialQuantity are left out altogether when unknown, never sent as null.
 */
export type MarkedAddition = { marks: readonly string[]; mrc?: number; partialQuantity?: number };

export const setMrc = createEvent<number | undefined>('set mrc');
export const setMarks = createEvent<readonly string[]>('set marks');
/**
 * undefined clears the quantity: the store keeps null, as an effector store ignores an update to
 * undefined.
 */
export const setPartialQuantity = createEvent<number | undefined>('set partial quantity');
export const submit = createEvent('submit add marked dialog');
export const reset = createEvent('unmount');
/** Does what the open dialog is for: the dialog gives it its handler. */
export const submitFx = createEffect<MarkedAddition, void>('submit add marked dialog fx');

/** The maximum retail price of the codes, in kopecks. */
export const $mrc = createStore<number | null>(null)
  .on(setMrc, (_, mrc) => mrc ?? null)
  .reset(reset);
export const $marks = createStore<readonly string[]>([])
  .on(setMarks, (_, marks) => marks)
  .reset(reset);
/** How many items of an opened pack are sold. */
export const $partialQuantity = createStore<number | null>(null)
  .on(setPartialQuantity, (_, quantity) => quantity ?? null)
  .reset(reset);

sample({
  clock: submit,
  source: { marks: $marks, mrc: $mrc, partialQuantity: $partialQuantity, isRunning: submitFx.pending },
  // Ignores a submit while the last one is still running, so that a double Enter doesn't add the
  // product twice.
  filter: ({ isRunning }) => !isRunning,
  fn: ({ marks, mrc, partialQuantity }): MarkedAddition => ({
    marks,
    ...(mrc !== null && { mrc }),
    ...(partialQuantity !== null && { partialQuantity }),
  }),
  target: submitFx,
});

/**
 * Used by the weight dialog's effect as well, so failures of both look alike to the cashier.
 */
export function tellFailure(failure: unknown) {
  showAlert({ content: wordsForCashier(failure) });
}
submitFx.failData.watch(tellFailure);
