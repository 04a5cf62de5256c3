import { createEvent, createStore, sample } from 'effector';
import { createRef } from 'react';

export const setPositionsSize = createEvent<number>();
export const setSelectedPosition = createEvent<number | undefined>();
export const resetSelectedPosition = createEvent();
export const keyUpPressed = createEvent();
export const keyDownPressed = createEvent();
export const keyTabPressed = createEvent();
export const unmount = createEvent();
/** The element that holds the table and takes its keys. */
export const productGridElement = createRef<HTMLDivElement>();

export const $positionSize = createStore(0)
  .on(setPositionsSize, (_, size) => size)
  .reset(unmount);

/** Counted as shown: 0 is the top row, the newest position. */
export const $selectedPosition = createStore<number | undefined>(undefined, { skipVoid: false })
  .on(setSelectedPosition, (_, index) => index)
  // Nothing past the last row may reach the receipt.
  .on(setPositionsSize, (index, size) => (index === undefined || size === 0 ? undefined : Math.min(index, size - 1)))
  .reset(unmount, keyTabPressed, resetSelectedPosition);

const selection = { size: $positionSize, index: $selectedPosition };
sample({
  clock: keyUpPressed,
  source: selection,
  fn: ({ index = 0 }) => Math.max(index - 1, 0),
  target: setSelectedPosition,
});
sample({
  clock: keyDownPressed,
  source: selection,
  fn: ({ index = -1, size }) => Math.min(index + 1, size - 1),
  target: setSelectedPosition,
});

setSelectedPosition.watch(() => productGridElement.current?.focus());

/** The row, counted as shown, that the last change has added or filled with more: there the cashier looks. */
export const lastTouched = { index: 0 };

/** The selection as the sales core reaches it. */
export const receiptBody = {
  resetSelectedPosition: () => resetSelectedPosition(),
  setSelectedPosition: (index: number) => setSelectedPosition(index),
  setFirstPositionSelected: () => setSelectedPosition(0),
  get selectedPosition() {
    return $selectedPosition.getState();
  },
};
