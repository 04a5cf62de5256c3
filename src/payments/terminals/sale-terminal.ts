import { fromKopecks, type Kopecks } from '#shared/domain/money.ts';
import { isRefusal, type PinpadDriver, type PinpadOperationResult } from './contract.ts';
import { pinpadDeviceTxt } from './texts.ts';

/** What the terminal tells of a payment and wants to hear again when it is returned. */
export type TerminalSlip = Pick<
  PinpadOperationResult,
  'referenceNumber' | 'transactionId' | 'authorizationCode' | 'method' | 'receiptData'
>;

/** The payment that money comes back from. */
export type PaymentOrigin = TerminalSlip & {
  /** It was taken in the shift that runs now. */
  readonly isSameShift?: boolean;
};

export interface MoveRequest {
  readonly id: string;
  readonly sum: Kopecks;
  /** `take` from the customer or `give` back; `undo` gives back what this very sale took. */
  readonly direction: 'take' | 'give' | 'undo';
  readonly origin?: PaymentOrigin;
}

/** `unknown` is an answer too: the next step is to ask, never to charge again. */
export type MoveAnswer =
  | { readonly kind: 'moved'; readonly slip?: TerminalSlip }
  | { readonly kind: 'refused'; readonly advice: string }
  | { readonly kind: 'unknown'; readonly advice: string };

/** A payment terminal as a sale knows it. */
export interface SaleTerminal {
  move(request: MoveRequest): Promise<MoveAnswer>;
  /** What became of an earlier request; `unknown` where the terminal can't say. */
  ask(request: MoveRequest): Promise<MoveAnswer>;
}

const adviceOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));

function run(driver: PinpadDriver, { id, direction, sum, origin }: MoveRequest): Promise<PinpadOperationResult> {
  // Exact: the nearest number to the decimal writes itself as that decimal.
  const amount = fromKopecks(sum).toNumber();
  if (direction === 'take') return driver.payment({ id, amount });
  const { referenceNumber, transactionId, method, isSameShift = true } = origin ?? {};
  return driver.returnPayment({ id, amount, referenceNumber, transactionId, method, isSameShift });
}

/** A charge whose answer was lost has no number here: only the cashier can take it back, in the terminal's own menu. */
const isLeftToCashier = ({ direction, origin }: MoveRequest) => direction === 'undo' && !origin?.referenceNumber;

export function createSaleTerminal(driver: PinpadDriver): SaleTerminal {
  async function answerOf(request: MoveRequest, result: Promise<PinpadOperationResult>): Promise<MoveAnswer> {
    try {
      const { referenceNumber, transactionId, authorizationCode, method, receiptData } = await result;
      // The sale remembers each return by an id of its own: an equal one that follows gives money back again.
      if (request.direction !== 'take') await driver.returnPaymentFinish?.(request.origin ?? {});
      return { kind: 'moved', slip: { referenceNumber, transactionId, authorizationCode, method, receiptData } };
    } catch (failure) {
      const isRefused = isRefusal(failure) && !isLeftToCashier(request);
      return { kind: isRefused ? 'refused' : 'unknown', advice: adviceOf(failure) };
    }
  }

  return {
    move: (request) => answerOf(request, run(driver, request)),

    async ask(request) {
      if (isLeftToCashier(request)) {
        return { kind: 'unknown', advice: pinpadDeviceTxt('unitodi-driver.reference-number-required-error') };
      }
      if (driver.outcomeOf) return answerOf(request, driver.outcomeOf(request.id));
      // Such a terminal knows its payments by numbers that a lost answer took along: its last slip shows the cashier.
      const slip = await driver.chequeCopy?.().catch((failure) => ({ receiptData: adviceOf(failure) }));
      return { kind: 'unknown', advice: slip?.receiptData ?? '' };
    },
  };
}
