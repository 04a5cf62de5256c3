import type { PinpadOperationResult } from '../contract.ts';

/** What runs on the terminal after a payment or a return was asked for. */
export interface KaspiProcess {
  readonly processId: string;
  readonly state: 'running' | 'approved' | 'declined' | 'unknown';
  /** Why it was declined. */
  readonly message?: string;
  readonly result: PinpadOperationResult;
}

const STATES: readonly unknown[] = ['running', 'approved', 'declined'] satisfies KaspiProcess['state'][];
const RESULT_FIELDS = [
  'receiptData',
  'referenceNumber',
  'transactionId',
  'method',
  'authorizationCode',
  'organizationData',
  'pan',
  'merchantId',
  'approvalNumber',
] as const satisfies (keyof PinpadOperationResult)[];

/**
 * Reads the data of `payment`, `refund`, `status` and `actualize`. No manual of the terminal was at hand: its names
 * for all this stand here and nowhere else. A state that isn't known here is no approval.
 */
export function readProcess(data: unknown): KaspiProcess {
  const { processId, state, message, ...told } = (data ?? {}) as Record<string, unknown>;
  const fields = RESULT_FIELDS.filter((name) => told[name] !== undefined && told[name] !== null);
  return {
    processId: String(processId ?? ''),
    state: STATES.includes(state) ? (state as KaspiProcess['state']) : 'unknown',
    message: typeof message === 'string' ? message : undefined,
    result: Object.fromEntries(fields.map((name) => [name, String(told[name])])),
  };
}
