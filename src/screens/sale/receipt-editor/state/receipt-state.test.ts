/*
 * Checks how a code is looked up across the two mirror slices and what clears each of them. The
 * steps share the one appStore and build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { logout } from '#shared/page/store/logout.ts';
import { appStore } from '#shared/page/store/store.ts';
import { editReceiptPositionSlice, type MirroredPosition, receiptSelectors, receiptSlice } from './receipt-state.ts';

const position = (price: number, ...marks: string[]): MirroredPosition => ({
  assortment: {},
  price,
  counter: { marks },
});
/**
 * The selector gives null for an unknown code, which the optional chaining turns into undefined.
 */
const priceOf = (mark: string) => receiptSelectors.getProductByMark(appStore.getState(), mark)?.price;
const { setEditReceiptPosition, changeMarks, reset } = editReceiptPositionSlice.actions;

test('a code leads to its position, on the receipt first', () => {
  // No position is being edited yet, so this must pass without effect.
  appStore.dispatch(changeMarks(['nobody']));
  appStore.dispatch(receiptSlice.actions.setReceipt({ positions: [position(1), position(2, 'code-tail')] }));
  appStore.dispatch(setEditReceiptPosition(position(3, 'code-tail', 'edited-tail')));
  expect(['code', 'code-tail-and-more', 'edited-tail', 'edited', ''].map(priceOf)).toEqual([
    2,
    undefined,
    3,
    undefined,
    2,
  ]);

  appStore.dispatch(changeMarks(['changed']));
  expect(['changed', 'edited-tail'].map(priceOf)).toEqual([3, undefined]);

  appStore.dispatch(logout());
  // Logout empties the receipt slice alone; the edited position keeps its code until reset.
  expect(['code', 'changed'].map(priceOf)).toEqual([undefined, 3]);
  appStore.dispatch(reset());
  expect(priceOf('changed')).toBeUndefined();
});
