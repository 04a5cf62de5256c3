/*
 * Keeps whether the printer dialog is open and which PDF waits for it. Loading this module also
 * passes the slice to registerSlice, which yields the selector.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { registerSlice } from '#shared/page/store/store.ts';

type PrintingState = {
  showPrinterDialog: boolean;
  /** The document in Base64 that waits for a printer. */
  currentPdf: string | undefined;
};

const initialState: PrintingState = { showPrinterDialog: false, currentPdf: undefined };

const slice = createSlice({
  name: 'printing',
  initialState,
  reducers: {
    // Replaces the whole state, so a second request drops the PDF that waited before.
    showPrinterDialog: (_, { payload }: PayloadAction<string>) => ({ showPrinterDialog: true, currentPdf: payload }),
    hidePrinterDialog: () => initialState,
  },
  selectors: { selectPrinting: (state) => state },
});

export const printingReducer = slice.reducer;
export const printingActions = slice.actions;
export const { selectPrinting } = registerSlice(slice).selectors;
