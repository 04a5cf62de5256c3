import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { type DisplayReceipt, type DisplayStep, SECOND_DISPLAY_BUS_CHANNEL } from '../bus.ts';

/** How long the customer is thanked when nobody comes after him. */
const RESULT_TIME = 10_000;

type Shown = { receipt?: DisplayReceipt; step?: DisplayStep; isQrPayEnabled: boolean };

/** What the customer sees. */
export const shown = new DialogStore<Shown>({ isQrPayEnabled: false });

let timer: ReturnType<typeof setTimeout> | undefined;

function setStep(step?: DisplayStep) {
  clearTimeout(timer);
  if (typeof step === 'string') timer = setTimeout(setStep, RESULT_TIME);
  shown.setState((state) => ({ ...state, step }));
}

function setReceipt(receipt?: DisplayReceipt) {
  shown.setState((state) => ({ ...state, receipt }));
  // The next customer's first product ends the thanks to the last one.
  if (receipt?.positions.length && typeof shown.state.step === 'string') setStep();
}

/** To be called before the page has loaded: the register then sends the receipt, once. */
export function listenToRegister() {
  const register = createBusClient(SECOND_DISPLAY_BUS_CHANNEL, createWindowTransport());
  register.setStep.on(setStep);
  register.resetStep.on(() => setStep());
  register.setQrPayEnabled.on((isQrPayEnabled) => shown.setState((state) => ({ ...state, isQrPayEnabled })));
  register.setReceipt.on(setReceipt);
  register.clearReceipt.on(() => setReceipt());
}
