import type { PinpadOperationResult } from '../contract.ts';
import type { TerminalProcess } from '../followed-requests.ts';
import { isAnswer } from './client.ts';

const STATES: readonly unknown[] = ['running', 'approved', 'declined'] satisfies TerminalProcess['state'][];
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
export function readProcess(data: unknown): TerminalProcess {
  const { processId, state, message, ...told } = (data ?? {}) as Record<string, unknown>;
  const fields = RESULT_FIELDS.filter((name) => told[name] !== undefined && told[name] !== null);
  return {
    processId: String(processId ?? ''),
    state: STATES.includes(state) ? (state as TerminalProcess['state']) : 'unknown',
    message: typeof message === 'string' ? message : undefined,
    result: Object.fromEntries(fields.map((name) => [name, String(told[name])])),
  };
}

/** Reads what fails `status` and `actualize`. No word for a process that it doesn't know was at hand, either: any of its own means that. */
export function readAbsence(failure: unknown): TerminalProcess {
  if (!isAnswer(failure)) throw failure;
  return { processId: '', state: 'absent', result: {} };
}
