import { createLocalSettings } from './context.ts';
import { Decimal } from './decimal.ts';

/** Those of a new workstation, without a register. */
export const DEFAULT_LOCAL_SETTINGS = createLocalSettings({
  enabledAdditionalPayment: false,
  authTokenExpired: false,
  cashInStore: new Decimal(0),
  fastQuantityInput: false,
});
