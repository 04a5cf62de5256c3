/*
 * Keeps the lesson's place and whether it is open. `next` reads $nextStep: a number goes to
 * setStep, null goes to close.
 */
import { createEvent, createStore, sample } from 'effector';

/**
 * The zero-based index of the last step. It must stay one less than the length of STEP_DATA: 4
 * steps, so 3.
 */
export const FINAL_STEP = 3;

export const next = createEvent();
export const setStep = createEvent<number>();
export const close = createEvent();
/** Back to the beginning, which is no closing. */
export const reset = createEvent();

export const $step = createStore(0)
  .on(setStep, (_, step) => step)
  .reset(reset);
/** Null after the last one. */
export const $nextStep = $step.map((step) => (step < FINAL_STEP ? step + 1 : null));
export const $opened = createStore(true)
  .on(close, () => false)
  .reset(reset);

// The two filters exclude each other, so one `next` either closes or moves. From step 2 it sets 3;
// from step 3 $nextStep is null and the lesson closes.
sample({ clock: next, source: $nextStep, filter: (step) => step === null, fn: () => {}, target: close });
sample({ clock: next, source: $nextStep, filter: (step) => step !== null, target: setStep });
