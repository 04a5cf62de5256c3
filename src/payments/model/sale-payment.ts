import type { QrData } from '#api/clients/qr.ts';
import { createChildBasedOnArgs, Debt, type PaidSum } from '#receipt/paid-sum.ts';
import type { ElectronicCheck } from '#receipt/receipts.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import { calcGiftCardsSum, type GiftCardCoverage } from '#shared/domain/gift-cards.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { CardType } from '../content/card-type.ts';

/** A code that a customer may pay at any moment. */
export interface OpenQrCode {
  /** By this id the service knows the payment once it is made. */
  readonly operationId: string;
  /** In kopecks. */
  readonly amount: number;
  readonly qrData: QrData;
  /** What gift cards pay of the same receipt. */
  readonly giftCards?: readonly GiftCardCoverage[];
}

/** A code of which the service doesn't tell whether it is paid. */
export interface CodeInDoubt extends Pick<OpenQrCode, 'operationId' | 'amount'> {
  /** The cashier has seen on the customer's telephone that the code is paid. */
  readonly isSeenPaid?: boolean;
}

/** The whole sum of the receipt that the code pays, with what gift cards pay of it. */
export const sumWithCards = ({ amount, giftCards }: Pick<OpenQrCode, 'amount' | 'giftCards'>): number =>
  calcGiftCardsSum(giftCards).plus(amount).toNumber();

/** A payment that the customer has already made, by a QR code of the service. */
export interface QrPayment {
  readonly amount: number;
  readonly uuid: string;
  readonly transactionId: string;
  readonly acquiringType: string;
  readonly externalOperationId: string;
  readonly authCode?: string;
}

/**
 * How a sum is paid that is neither cash nor a part of its own below. "recorded": the money moves beside the register, and
 * no terminal is to be asked.
 */
export type NoncashWay = 'card' | 'recorded-card' | 'recorded-qr';

/** A payment as the screens give it, in kopecks. What isn't cash says its way: nothing charges a card by default. */
export type PaymentParts = OtherParts &
  ({ readonly noncash: 0; readonly way?: undefined } | { readonly noncash: number; readonly way: NoncashWay });

interface OtherParts {
  /** The cash as the customer gave it, with the change still in it. */
  readonly cash: number;
  readonly debtSum: number;
  readonly qr?: QrPayment;
  /** The code was paid when the cashier no longer showed it, and may be taking other money by now. */
  readonly isQrLate?: boolean;
  readonly giftCards?: readonly GiftCardCoverage[];
  /**
   * An application of Uzbekistan pays all that is due. The token is the code that the customer showed; a return needs none.
   */
  readonly eps?: { readonly type: string; readonly qrToken: string };
  /** Without a fiscal receipt. */
  readonly isNonFiscal?: boolean;
}

/** A payment as the sales core books it, in currency units. */
export interface SalePayment extends Pick<PaymentParts, 'qr' | 'eps' | 'isNonFiscal'> {
  /** How `paidSum.nonCash` is paid; "cash" where there is none. */
  readonly way: NoncashWay | 'eps' | 'cash';
  /** The card's money moves through the separate terminal, and stands in no totals of the connected one. */
  readonly isAtOther?: boolean;
  /** What was paid above `requiredSum` is the change. */
  readonly paidSum: PaidSum;
  readonly requiredSum: Decimal;
  readonly cardType?: CardType;
  readonly electronicCheck?: ElectronicCheck;
  /** The receipt also comes out on paper. */
  readonly print: boolean;
}

const units = (sum: number) => fromKopecks(kopecks(sum));

export const toCardPayments = (giftCards: PaymentParts['giftCards']) =>
  giftCards?.map((card) => ({ ...card, paymentSum: fromKopecks(card.paymentSum) }));

/** A return pays out what is due and no more, whatever was typed. */
export function toPaidSum(parts: PaymentParts, due: Kopecks, isDemand: boolean): PaidSum {
  const { cash, debtSum, qr, giftCards, eps } = parts;
  if (debtSum > 0) return new Debt(units(debtSum));
  const noncash = eps ? due : parts.noncash;
  const given = isDemand ? cash : Math.min(cash, due - noncash);
  return createChildBasedOnArgs(units(given), units(noncash), units(qr?.amount ?? 0), toCardPayments(giftCards));
}
