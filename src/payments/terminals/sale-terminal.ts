import { type Kopecks, toUnits } from '#shared/domain/money.ts';
import { wordsOf } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import {
  CUSTOMER_LIMIT,
  isRefusal,
  isUnderWay,
  type OnSilence,
  type PinpadDriver,
  type PinpadOperationResult,
} from './contract.ts';
import { type ApprovedSlip, readSlip } from './read-slip.ts';
import { pinpadDeviceTxt } from './texts.ts';

/** What the terminal tells of a payment and wants to hear again when it is returned. */
export type TerminalSlip = Pick<
  PinpadOperationResult,
  'referenceNumber' | 'transactionId' | 'authorizationCode' | 'method' | 'receiptData'
> & {
  /** Names the provider whose terminal took the money: no other one can give it back. */
  readonly filename?: string;
  /** The terminal's last slip, shown once more: only the cashier could tell whose it is. */
  readonly isCopy?: true;
  /** By our clock, when it has come with the terminal's answer. */
  readonly at?: number;
};

/** By what a terminal finds the payment again; not every maker gives both numbers. */
export const numberOf = (slip: TerminalSlip | undefined) => slip?.referenceNumber || slip?.transactionId;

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
  /** By our clock: a slip of it can't be older. */
  readonly askedAt?: number;
  /** A terminal that is busy isn't asked again, and nobody waits until it has ended. */
  readonly isOnce?: boolean;
}

/** `unknown` is an answer too: the next step is to ask, never to charge again. */
export type MoveAnswer =
  /** `awaitedAt`, by our clock: when the terminal that is asked has told last that it still waits for the card. */
  | { readonly kind: 'moved'; readonly slip: TerminalSlip; readonly awaitedAt?: number }
  | { readonly kind: 'refused'; readonly advice: string }
  /** `isUnderWay`: the money may still move, and the terminal can tell it later, if only by another `lastSlip`. */
  | {
      readonly kind: 'unknown';
      readonly advice: string;
      readonly lastSlip?: TerminalSlip;
      /** What that slip has approved for good: this request, or another one. */
      readonly approved?: ApprovedSlip;
      readonly isUnderWay?: true;
      /** The cashier goes on without it. */
      readonly isLeft?: true;
      /** The terminal can't be asked for one request: it would say the same of any other. */
      readonly isOfAny?: boolean;
      /** This terminal was asked for nothing: only the cashier can give that payment back, in a terminal's own menu. */
      readonly isByHand?: true;
      readonly awaitedAt?: number;
    };

/** A payment terminal as a sale knows it. */
export interface SaleTerminal {
  move(request: MoveRequest, onSilence?: OnSilence): Promise<MoveAnswer>;
  /** What became of an earlier request; `unknown` where the terminal can't say. */
  ask(request: MoveRequest, onSilence?: OnSilence): Promise<MoveAnswer>;
}

/** What the drivers say of a payment, as it is said of a return. */
const SAID_OF_RETURN = {
  'pinpad.unitodi-offline-error-text': 'pinpad.return-unclear',
  'pinpad.unreachable-error-text': 'pinpad.return-unreachable',
  'pinpad.unknown-certificate': 'pinpad.return-unknown-certificate',
  'sberbank-driver.not-connected': 'pinpad.return-not-connected',
} as const;

function inReturnWords(advice: string): string {
  for (const [key, ofReturn] of Object.entries(SAID_OF_RETURN)) {
    const ofPayment = pinpadDeviceTxt(key as keyof typeof SAID_OF_RETURN);
    // More may follow it.
    if (advice.startsWith(ofPayment)) return pinpadDeviceTxt(ofReturn) + advice.slice(ofPayment.length);
  }
  return advice;
}

/** A failure without words says nothing of the money, either. */
const adviceOf = (failure: unknown) => wordsOf(failure) ?? pinpadDeviceTxt('pinpad.look-at-terminal');

async function run(driver: PinpadDriver, request: MoveRequest, onSilence?: OnSilence): Promise<PinpadOperationResult> {
  const { id, direction, sum, origin, isOnce } = request;
  // Exact: the nearest number to the decimal writes itself as that decimal.
  const amount = toUnits(sum);
  if (direction === 'take') {
    const result = await driver.payment({ id, amount, isOnce }, onSilence);
    await driver.commitPayment?.({ id, amount });
    return result;
  }
  const { referenceNumber, transactionId, method, isSameShift = true } = origin ?? {};
  return driver.returnPayment({ id, amount, referenceNumber, transactionId, method, isSameShift }, onSilence);
}

/** The last slip, once the terminal has ended what it does: that may be the very payment that is asked about. */
async function findLastSlip(driver: PinpadDriver, { askedAt = 0, isOnce }: MoveRequest, onSilence?: OnSilence) {
  for (;;) {
    try {
      return (await driver.chequeCopy?.(onSilence))?.receiptData;
    } catch (failure) {
      if (!isUnderWay(failure) || isOnce || Date.now() > askedAt + CUSTOMER_LIMIT) throw failure;
    }
  }
}

/** `filename` is that of the driver's provider. */
export function createSaleTerminal(driver: PinpadDriver, filename: string): SaleTerminal {
  /** Why this terminal can't take the payment back: then only the cashier can, in a terminal's own menu. */
  function obstacle({ direction, origin }: MoveRequest): string | undefined {
    if (direction === 'take') return undefined;
    if (origin?.filename && origin.filename !== filename) return pinpadDeviceTxt('pinpad.other-terminal-error');
    if (numberOf(origin)) return undefined;
    return pinpadDeviceTxt('unitodi-driver.reference-number-required-error');
  }

  async function answerOf(request: MoveRequest, result: Promise<PinpadOperationResult>): Promise<MoveAnswer> {
    try {
      const { referenceNumber, transactionId, authorizationCode, method, receiptData } = await result;
      // The sale remembers each return by an id of its own: an equal one that follows gives money back again.
      if (request.direction !== 'take') await driver.returnPaymentFinish?.(request.origin ?? {});
      const slip = { referenceNumber, transactionId, authorizationCode, method, receiptData, filename };
      return { kind: 'moved', slip };
    } catch (failure) {
      const told = adviceOf(failure);
      const advice = request.direction === 'take' ? told : inReturnWords(told);
      return isRefusal(failure)
        ? { kind: 'refused', advice }
        : { kind: 'unknown', advice, isUnderWay: isUnderWay(failure) || undefined };
    }
  }

  async function outcomeOf(request: MoveRequest, onSilence?: OnSilence): Promise<MoveAnswer> {
    const advice = obstacle(request);
    if (advice !== undefined) return { kind: 'unknown', advice, isByHand: request.direction === 'undo' || undefined };
    const kind = request.direction === 'take' ? 'payment' : 'return';
    const outcome = driver.outcomeOf?.({ id: request.id, kind }, onSilence);
    const isTold = await outcome?.then(Boolean, () => true);
    if (isTold) return answerOf(request, outcome as Promise<PinpadOperationResult>);
    // Such a terminal knows its payments by numbers that a lost answer took along: its last slip shows the cashier.
    const isOfAny = !driver.outcomeOf;
    const unknown = { kind: 'unknown', isUnderWay: true, isOfAny } as const;
    try {
      const receiptData = await findLastSlip(driver, request, onSilence);
      if (!receiptData) return { ...unknown, advice: '' };
      const lastSlip = { receiptData, isCopy: true } as const;
      // A driver that is asked for one payment may still have to confirm it: its slip is no proof.
      const approved = isOfAny || request.direction !== 'take' ? readSlip(receiptData) : undefined;
      return { ...unknown, advice: receiptData, lastSlip, approved };
    } catch (failure) {
      logger.info('Терминал не показал последний слип', failure);
      // Its words are about a payment that would begin now.
      return { ...unknown, advice: pinpadDeviceTxt('pinpad.look-at-terminal') };
    }
  }

  return {
    async move(request, onSilence) {
      const advice = obstacle(request);
      if (advice === undefined) {
        const answer = await answerOf(request, run(driver, request, onSilence));
        return answer.kind === 'moved' ? { ...answer, slip: { ...answer.slip, at: Date.now() } } : answer;
      }
      // What this sale has taken must go back: the cashier gives it back and says so.
      return request.direction === 'undo' ? { kind: 'unknown', advice, isByHand: true } : { kind: 'refused', advice };
    },

    ask(request, onSilence) {
      let awaitedAt: number | undefined;
      return new Promise((resolve, reject) => {
        const hear: OnSilence = (isSilent, isAwaitingCard) => {
          if (isAwaitingCard) awaitedAt = Date.now();
          onSilence?.(isSilent, isAwaitingCard);
          if (isAwaitingCard && request.isOnce)
            resolve({ kind: 'unknown', advice: '', isUnderWay: true, isLeft: true });
        };
        const answer = outcomeOf(request, hear);
        answer.then((told) => resolve(told.kind === 'refused' ? told : { ...told, awaitedAt }), reject);
      });
    },
  };
}
