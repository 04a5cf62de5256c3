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

const register = createBusClient(SECOND_DISPLAY_BUS_CHANNEL, createWindowTransport());

/** All that this page hears of the register. */
const secondDisplayApi = {
  onSetStep: register.setStep.on,
  onResetStep: register.resetStep.on,
  onSetQrPayEnabled: register.setQrPayEnabled.on,
  onSetReceipt: register.setReceipt.on,
  onClearReceipt: register.clearReceipt.on,
};

/** To be called before the page has loaded: the register then sends the receipt, once. */
export function listenToRegister() {
  Object.assign(globalThis, { secondDisplayApi });
  secondDisplayApi.onSetStep(setStep);
  secondDisplayApi.onResetStep(() => setStep());
  secondDisplayApi.onSetQrPayEnabled((isQrPayEnabled) => shown.setState((state) => ({ ...state, isQrPayEnabled })));
  secondDisplayApi.onSetReceipt(setReceipt);
  secondDisplayApi.onClearReceipt(() => setReceipt());
}
