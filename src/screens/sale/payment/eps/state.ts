/*
 * Holds the steps of a payment by application as a slice and gives components typed access to it.
 * `init` sets the list and the sum, `selectEps` leads to the code, `setQrToken` to the payment,
 * and `reset` returns to the start. The hooks read whichever store the nearest `Provider`
 * supplies.
 */
import { configureStore, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { useDispatch, useSelector } from 'react-redux';
import type { PaymentTypes } from '#payments/model/eps.ts';
import { injectReducer } from '#shared/page/store/store.ts';

interface EpsState {
  /** In kopecks. */
  requiredSum: number;
  /** What was read from the customer's application. */
  qrToken: string;
  step: 'selectEps' | 'qr' | 'payment';
  epsList: readonly PaymentTypes[];
  selectedEps?: PaymentTypes;
}

const initialState: EpsState = { requiredSum: 0, qrToken: '', step: 'selectEps', epsList: [] };

const slice = createSlice({
  name: 'eps',
  initialState,
  reducers: {
    /** A single application needs no choice. */
    init(state, { payload }: PayloadAction<{ list: readonly PaymentTypes[]; requiredSum: number }>) {
      const { list, requiredSum } = payload;
      const isOne = list.length === 1;
      // Among several applications an earlier choice is carried over, but the step still asks, and
      // `selectEps` overwrites it. An empty list also stops at the choice, with nothing to choose.
      const selectedEps = isOne ? list[0] : state.selectedEps;
      return { requiredSum, qrToken: '', epsList: list, selectedEps, step: isOne ? 'qr' : 'selectEps' };
    },
    selectEps: (state, { payload }: PayloadAction<PaymentTypes>) => ({ ...state, selectedEps: payload, step: 'qr' }),
    back: (state) => ({ ...state, step: 'selectEps' }),
    setQrToken: (state, { payload }: PayloadAction<string>) => ({ ...state, qrToken: payload, step: 'payment' }),
    reset: () => initialState,
  },
});

export const epsActions = slice.actions;
export const epsReducer = slice.reducer;
// Runs on import: the shared application store gets the same reducer, with a state separate from
// that of `espAppStore`.
injectReducer('eps', epsReducer);

/** The dialog's own. */
export const espAppStore = configureStore({ reducer: { eps: epsReducer } });

type Root = ReturnType<typeof espAppStore.getState>;
/** Of the store that the component is shown under. */
export const useEps = () => useSelector(({ eps }: Root) => eps);
export const useEpsDispatch = useDispatch.withTypes<typeof espAppStore.dispatch>();
