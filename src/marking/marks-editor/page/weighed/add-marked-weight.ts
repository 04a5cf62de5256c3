/*
 * Sends the scanned codes and the entered weight off together, reading the stores of both parts at
 * the moment of submit.
 */
import { createEffect, createEvent, sample } from 'effector';
import { $marks, tellFailure } from './add-marked.ts';
import { $weight } from './add-weight.ts';

/** The quantity is a text, in the unit that the product is priced by. */
export type MarkedWeight = { marks: readonly string[]; quantity: string };

export const submit = createEvent('submit add marked and weight assortment');
export const submitFx = createEffect<MarkedWeight, void>('submit add marked and weight assortment fx');

sample({
  clock: submit,
  source: { marks: $marks, quantity: $weight, isRunning: submitFx.pending },
  // A second Enter or click during a running submit is dropped, not queued.
  filter: ({ isRunning }) => !isRunning,
  // An empty weight goes out as '0', so the handler gets a number's text.
  fn: ({ marks, quantity }): MarkedWeight => ({ marks, quantity: quantity || '0' }),
  target: submitFx,
});
submitFx.failData.watch(tellFailure);
