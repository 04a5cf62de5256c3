/*
 * Relays what a page wants shown from the main process to the customer's window. The handlers keep
 * no state: each one logs its call and has the bus broadcast it to the windows picked here.
 */
import type { BusApi, Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { SECOND_DISPLAY_BUS_CHANNEL, SECOND_DISPLAY_TITLE, type SecondDisplayOperations } from '../bus.ts';

/**
 * `method` and `values` serve the log alone; `broadcast` is given nothing but the choice of
 * windows.
 */
function sendToSecondDisplay(method: keyof SecondDisplayOperations, values: unknown[], { logger, broadcast }: BusApi) {
  logger.debug('Второй дисплей: обработка события', method, values);
  // The title alone tells the window apart, so the display's page has to carry exactly
  // SECOND_DISPLAY_TITLE. Where the context has no `broadcast`, the call ends with the log entry.
  broadcast?.((windows) => windows.filter(({ title }) => title === SECOND_DISPLAY_TITLE));
}

// Each handler names its value: the context of a call that came without one then stands in the wrong place and fails.
export const secondDisplayHandlers: Handlers<SecondDisplayOperations> = {
  setStep: (step, context) => sendToSecondDisplay('setStep', [step], context),
  resetStep: (context) => sendToSecondDisplay('resetStep', [], context),
  setQrPayEnabled: (isEnabled, context) => sendToSecondDisplay('setQrPayEnabled', [isEnabled], context),
  setReceipt: (receipt, context) => sendToSecondDisplay('setReceipt', [receipt], context),
  clearReceipt: (context) => sendToSecondDisplay('clearReceipt', [], context),
};

export const secondDisplayBus = createBus(SECOND_DISPLAY_BUS_CHANNEL, secondDisplayHandlers, createWindowTransport());
