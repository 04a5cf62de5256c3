/*
 * Holds in memory what the settings form shows; saving is left to the caller.
 */
import type { PaperSize } from '#shared/domain/context.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';

export type AppSettings = {
  enabledAdditionalPayment: boolean;
  fastQuantityInput: boolean;
  selectedSizePaper: PaperSize;
  selectedPrinter: string;
  printerNames: readonly string[];
};

/**
 * Only the boolean settings, so that toggleState can negate whichever key it gets.
 */
export type AppOption = 'enabledAdditionalPayment' | 'fastQuantityInput';

/** What the form of the application's settings shows. */
export class AppSettingsStore extends DialogStore<AppSettings> {
  constructor() {
    // Placeholders that stand until syncState brings the saved values.
    super({
      enabledAdditionalPayment: false,
      fastQuantityInput: false,
      selectedSizePaper: 'big-size',
      selectedPrinter: '',
      printerNames: [],
    });
  }

  changeSizePaper(selectedSizePaper: PaperSize) {
    this.setState((state) => ({ ...state, selectedSizePaper }));
  }

  changePrinterName(selectedPrinter: string) {
    this.setState((state) => ({ ...state, selectedPrinter }));
  }

  /**
   * Replaces the whole state, so the caller must pass every field.
   */
  syncState(state: AppSettings) {
    this.setState(state);
  }

  toggleState(key: AppOption) {
    // Negates the value current at the time of the update: false becomes true, and a second call
    // restores it.
    this.setState((state) => ({ ...state, [key]: !state[key] }));
  }
}
