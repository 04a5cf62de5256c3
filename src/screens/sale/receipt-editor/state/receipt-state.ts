/*
 * Keeps two mirrors in the app store, the receipt's positions and the one being edited, and finds
 * a position by its code. The receipt is searched first and the edited position only if nothing
 * there matches. Writers can use the bound actions at the end, which dispatch straight to
 * appStore.
 */
import { bindActionCreators, createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { CheckedPosition } from '#marking/marks-check/min-price.ts';
import { logout } from '#shared/page/store/logout.ts';
import { type AppState, appStore, registerSlice } from '#shared/page/store/store.ts';

/** A position as the sales core mirrors it here: a plain record with its codes as texts. */
export interface MirroredPosition extends CheckedPosition {
  counter: { marks?: readonly string[] };
}

interface ReceiptState {
  /**
   * Null until a receipt is set and again after logout; the lookup then goes on to the edited
   * position.
   */
  positions: MirroredPosition[] | null;
}

const initialReceipt: ReceiptState = { positions: null };

export const receiptSlice = registerSlice(
  createSlice({
    name: 'receipt',
    initialState: initialReceipt,
    reducers: { setReceipt: (_, { payload }: PayloadAction<ReceiptState>) => payload },
    // Only this slice answers to logout; the edited position is cleared by reset or by setting
    // null.
    extraReducers: (builder) => builder.addCase(logout, () => initialReceipt),
    selectors: { positions: ({ positions }) => positions },
  }),
);

const initialPosition: { position: MirroredPosition | null } = { position: null };

export const editReceiptPositionSlice = registerSlice(
  createSlice({
    name: 'editReceiptPosition',
    initialState: initialPosition,
    reducers: {
      setEditReceiptPosition: (_, { payload }: PayloadAction<MirroredPosition | null>) => ({ position: payload }),
      changeMarks: ({ position }, { payload }: PayloadAction<readonly string[]>) => {
        // Works on the Immer draft, and copies the list so the state doesn't hold the caller's
        // readonly array. Without an edited position the codes are dropped.
        if (position) position.counter.marks = [...payload];
      },
      reset: () => initialPosition,
    },
    selectors: {
      position: ({ position }) => position,
      // Null means no position or no list of codes; an empty list comes back as an empty list.
      marks: ({ position }) => position?.counter.marks ?? null,
    },
  }),
);

/** The position of a code: on the receipt by the code's beginning, in the edited position by the whole code. */
const getProductByMark = createSelector(
  receiptSlice.selectors.positions,
  editReceiptPositionSlice.selectors.position,
  (_: AppState, mark: string) => mark,
  (positions, edited, mark): MirroredPosition | null =>
    positions?.find(({ counter }) => counter.marks?.some((code) => code.startsWith(mark))) ??
    (edited?.counter.marks?.includes(mark) ? edited : null),
);

/**
 * For a receipt code 'code-tail', asking for 'code' finds its position, but 'code-tail-and-more'
 * doesn't. In the edited position 'code' would find nothing, since the whole code must match.
 */
export const receiptSelectors = { getProductByMark };

export const receiptActions = bindActionCreators(receiptSlice.actions, appStore.dispatch);
export const editReceiptPositionActions = bindActionCreators(editReceiptPositionSlice.actions, appStore.dispatch);
