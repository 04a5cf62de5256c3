import type { ReceiptKey } from '#receipt/same-receipt.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { OpenQrCode, PaymentParts, QrPayment, SalePayment } from './sale-payment.ts';

/** What the cashier waits for; `cancel` where it can be left safely. */
export interface PaymentProgress {
  readonly text: string;
  readonly cancel?: () => void;
  /** What the cashier does by that, where it calls nothing off. */
  readonly cancelText?: string;
  /** The terminal has told that it still waits for a customer. */
  readonly isCardAwaited?: boolean;
}
export type ReportProgress = (progress: PaymentProgress) => void;

/** Money has moved or may have, and something is missing. No other payment begins before this one has ended. */
export interface UnfinishedPayment {
  readonly kind: 'unfinished';
  /** Whose payment it is, and its sum: the receipt on the screen may be another. Absent where nothing can tell. */
  readonly about?: string;
  readonly advice: string;
  /** What the customer has given in cash. */
  readonly cash?: Kopecks;
  /** A return: the customer gets the money. */
  readonly isReturn?: boolean;
  readonly goOn: (report: ReportProgress) => Promise<PaymentResult>;
  /** Absent where money can't go back any more. */
  readonly giveBack?: (report: ReportProgress) => Promise<PaymentResult>;
}
/** In kopecks. */
export interface PaidWays {
  readonly cash?: number;
  readonly noCash?: number;
  readonly qr?: number;
  readonly giftCard?: number;
  /** What was paid for a customer's order in advance. */
  readonly prepaid?: number;
}
/** What the cashier sees while the customer leaves. */
export interface PaidReceipt {
  readonly isDemand: boolean;
  readonly sum: Kopecks;
  readonly change: Kopecks;
  /** Cash that was taken for the receipt, or beside a card that didn't pay, and then not needed. */
  readonly cashBack?: Kopecks;
  /** An earlier payment has come through after all, with this money: what was taken for the receipt since isn't needed. */
  readonly paidBefore?: { readonly cash: Kopecks; readonly isByCard: boolean };
  /** What that earlier payment holds and the cashier has taken out of the receipt since. */
  readonly takenOut?: string;
  /** What another terminal may have charged and isn't needed either: the card gets its money back there. */
  readonly cardBack?: Kopecks;
  /**
   * Of a return: the customer's money has gone back otherwise before, and the cash that was to be paid out stays in the
   * drawer.
   */
  readonly isCashKept?: boolean;
  /** What came onto the receipt after that earlier payment stays there, and still costs this. */
  readonly rest?: Kopecks;
  readonly ways?: PaidWays;
  /** The buyer owes the sum. */
  readonly isDebt?: boolean;
  /**
   * A return is recorded, and somebody makes it elsewhere: at the bank, at a terminal of its own, or in the program of
   * Uzbekistan's fiscal module.
   */
  readonly owedAt?: 'bank' | 'terminal' | 'module';
  /** The part of the return's payment for which the cashier is asked whether it has gone back. */
  readonly owedId?: string;
}
/** What the cashier has to count out when a receipt is paid. */
export const cashToGive = ({ change, cashBack }: Pick<PaidReceipt, 'change' | 'cashBack'>): number =>
  change + (cashBack ?? 0);
/** Of what another terminal may have charged before: it has paid the receipt only with its own sum, which its slip shows. */
export const unneededCard = (charged: Kopecks, paid: number): Kopecks => (charged === paid ? kopecks(0) : charged);
export type PaymentResult =
  | ({ readonly kind: 'done' } & PaidReceipt)
  /**
   * No money, no receipt: the sum can be paid again, in any way. Without advice the cashier knows why. `isOutdated`: the
   * receipt has changed since its payment was opened. `isCardDeclined`: the cashier has said that a terminal which the
   * register doesn't know took nothing.
   */
  | {
      readonly kind: 'refused';
      readonly advice: string;
      readonly isOnGoods?: boolean;
      readonly isOutdated?: boolean;
      readonly isCardDeclined?: boolean;
    }
  /** Nobody knows yet whether the card has paid: the receipt waits with all that was given for it, and the next one begins. */
  | {
      readonly kind: 'waiting';
      /** The receipt as a card has paid it: what was added since is still to be paid. */
      readonly draft?: string;
    }
  | UnfinishedPayment;

/** What the sales core wants to be paid. */
export interface PaymentOrder {
  /** A sale, else a return. */
  readonly isDemand: boolean;
  /** What is due now, beside what was paid in advance. */
  readonly sum: Kopecks;
  /** What was paid in advance. */
  readonly prepaidSum?: Kopecks;
  /** What the goods cost less than without their discounts. */
  readonly discount?: Kopecks;
  /** Why the receipt can't be paid as it stands. */
  readonly advice?: string;
  /** Why some of the goods can't be sold, whatever else is in the way. */
  readonly onGoods?: string;
  /** Leads the cashier to those goods, once the payment is closed. */
  showGoods?(): void;
  /**
   * Of a return whose sale is known: the money goes back as it came. `isRecorded`: a part of it is given back elsewhere.
   * Absent where cash is all.
   */
  readonly back?: { readonly parts: PaymentParts; readonly ways: PaidWays; readonly isRecorded: boolean };
  /** Of a return whose sale is known: the most that may go back without cash. */
  readonly cardLimit?: number;
  /** No way of paying is the plain one: Enter alone pays nothing. */
  readonly mustChoose?: boolean;
  /** A payment terminal is connected. */
  readonly hasTerminal: boolean;
  /** Beside the connected terminal the shop has another one, which the register doesn't know. */
  readonly hasAdditionalPayment: boolean;
  /** What is known of the receipt where the store takes payments by QR code; absent elsewhere. */
  readonly qr?: {
    readonly hasQrPrepayment: boolean;
    readonly hasNonQrPrepayment: boolean;
    readonly hasSeveralTaxSystems: boolean;
    readonly receipt: ReceiptKey;
    /** Fails when the goods can't be sold by QR code: the customer must not have paid for them by then. */
    checkGoods(giftCards: OpenQrCode['giftCards']): Promise<void>;
    /** Writes a code down, before the customer sees it. */
    keepCode(code: OpenQrCode): Promise<void>;
    /** The cashier has seen this code paid while the service is silent: the receipt waits for it, apart from the next one. */
    seePaid(operationId: string): Promise<void>;
    /** The cashier has seen that nobody has paid it. */
    seeUnpaid(operationId: string): void;
  };
  /** A fiscal receipt is made of it, which the buyer may get by telephone or e-mail. */
  readonly isFiscal: boolean;
  /** The fiscal register can leave out the paper of a receipt that the buyer gets by telephone or e-mail. */
  readonly isPaperOptional?: boolean;
  readonly isNonFiscalAllowed: boolean;
  /** The buyer, when he is known. */
  readonly counterParty?: { readonly email?: string | null; readonly phone?: string | null };
  /** The buyer may take the goods and owe the sum. */
  readonly isDebtAllowed?: boolean;
  /** The buyer's points; without numbers while the service can't be asked. */
  readonly bonus?: { readonly bonusToEarn?: number; readonly bonusToSpend?: number };
  /** What gift cards have paid by their numbers, in kopecks, and the service doesn't know yet. */
  readonly spentCards?: Readonly<Record<string, number>>;
  /**
   * Takes the product or the buyer's card that a code stands for, though a window waits for another code; false when it is
   * neither.
   */
  takeCode?(code: string): Promise<boolean>;
  /** The customer gets back what was paid by QR code. Settles when that is written down. */
  giveBack(payment: QrPayment): Promise<void>;
  /** A QR code has paid what the cashier was taking other money for. `cash`: what the cashier has said to have got. */
  tellOfOtherMoney?(cash: Kopecks): void;
  /** A terminal that the register doesn't know may have charged this, too, and no attempt counts it any more. */
  tellOfOtherCharge?(card: Kopecks): void;
  /** Books the payment and prints the receipt; fails only as long as nothing has happened. */
  sell(payment: SalePayment, report: ReportProgress): Promise<PaymentResult>;
}

export type PaymentStage =
  /** `waiting`: a payment that must end before another begins. */
  | { readonly kind: 'closed'; readonly waiting?: UnfinishedPayment }
  /**
   * `advice` tells why the last attempt came to nothing, or why one would. `isRefused`: Enter alone pays nothing;
   * `isOnGoods`: some of the goods can't be sold, whichever way they are paid for. `isLate`: the advice comes while the
   * cashier is choosing, and leaves the focus where it is.
   */
  | {
      readonly kind: 'choosing';
      readonly advice?: string;
      readonly isRefused?: boolean;
      readonly isOnGoods?: boolean;
      readonly isLate?: boolean;
    }
  /** `isInCash`: the money lies on the table, and its change is counted out meanwhile. */
  | { readonly kind: 'running'; readonly progress?: PaymentProgress; readonly isInCash?: boolean }
  | UnfinishedPayment
  | ({ readonly kind: 'thanks' } & PaidReceipt);

/** The payment that must end before another begins, also while the cashier looks at something else. */
export const unfinishedOf = (stage: PaymentStage): UnfinishedPayment | undefined =>
  stage.kind === 'closed' ? stage.waiting : stage.kind === 'unfinished' ? stage : undefined;

/** "EPS": the window for the application that pays in Uzbekistan; "CARD": the one that asks there whose card pays. */
export type PaymentScreen = 'MAIN' | 'MIXED' | 'QR' | 'EPS' | 'CARD';
