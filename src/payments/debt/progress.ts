import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { PaymentProgress } from '../model/contract.ts';

/** What a payment that buys nothing waits for, as long as it runs. */
export const debtProgress = new DialogStore<Partial<PaymentProgress>>({});
