import type { Channel } from '#bus/contract.ts';

/** What the customer sees of one position; sums in kopecks. */
export type DisplayPosition = {
  id: string;
  name: string;
  packName: string;
  quantity: number;
  price: number;
  amount: number;
  discount?: { type: 'ABSOLUTE' | 'PERCENT'; value: number };
};

export type DisplayReceipt = { positions: DisplayPosition[]; amount: number };

export type PaymentResult = 'success' | 'error';

/** What stands in place of the receipt: the picture of a code to scan, or how the payment has ended. */
export type DisplayStep = { qrCodeSrc: string } | PaymentResult;

/** Everything that a page shows the customer: the main process passes each call on to the customer display. */
export interface SecondDisplayOperations {
  setStep(step: DisplayStep): void;
  resetStep(): void;
  setQrPayEnabled(isEnabled: boolean): void;
  setReceipt(receipt: DisplayReceipt): void;
  clearReceipt(): void;
}

export const SECOND_DISPLAY_BUS_CHANNEL: Channel<SecondDisplayOperations> = 'second-display';
export const SECOND_DISPLAY_TITLE = 'Второй дисплей';
