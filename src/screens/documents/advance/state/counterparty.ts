/*
 * Keeps the customers to choose from and the one chosen. `fetchCounterparties` fills the list
 * through the client's default query, and `selectCounterparty` sets the choice. Neither touches
 * the other's field, so a newly loaded list leaves the choice as it was, even if that customer is
 * not in it.
 */
import { createAsyncThunk, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { counterpartyClient } from '#api/page/clients.ts';
import { registerSlice } from '#shared/page/store/store.ts';

/** A customer as the screens show him; `id` is an entity id. */
export type CounterpartyRow = { readonly id: string; readonly name: string; readonly phone?: string | null };

type CounterpartyState = {
  selectedCounterparty?: CounterpartyRow;
  counterpartyList: readonly CounterpartyRow[];
};

export const fetchCounterparties = createAsyncThunk(
  'counterparties',
  async (): Promise<readonly CounterpartyRow[]> => (await counterpartyClient.getCounterpartiesDefault()).rows,
);

const initialState: CounterpartyState = { counterpartyList: [] };

export const counterpartySlice = registerSlice(
  createSlice({
    name: 'counterparty',
    initialState,
    reducers: {
      // An undefined payload clears the choice.
      selectCounterparty: (state, { payload }: PayloadAction<CounterpartyRow | undefined>) => ({
        ...state,
        selectedCounterparty: payload,
      }),
    },
    // The new rows replace the old ones. A failed request has no case here, so the list stays as
    // it was.
    extraReducers: (builder) =>
      builder.addCase(fetchCounterparties.fulfilled, (state, { payload }) => ({ ...state, counterpartyList: payload })),
    selectors: { selectedCounterparty: (state) => state.selectedCounterparty },
  }),
);

export const counterpartyActions = counterpartySlice.actions;
export const counterpartyReducer = counterpartySlice.reducer;
