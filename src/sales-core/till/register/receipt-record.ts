import type { FiscalPaymentItemType, FiscalReceiptRecord, ReceiptPosition, Vat } from '#fiscal/records.ts';
import { countedPack } from '#receipt/base-quantity.ts';
import type { FinalPosition } from '#receipt/positions.ts';
import type { FinalReceipt } from '#receipt/receipts.ts';
import type { CountryRules } from '#shared/domain/country.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { PaymentItemType } from '#shared/domain/goods.ts';
import { FISCAL_TAXATION_TYPES } from '#shared/domain/tax-systems.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { sumBy } from '#shared/format/decimal.ts';

type PositionVat = { readonly vat: Vat | undefined; readonly positionDetails: { readonly vatPercent?: number } };

/** What a receipt says of its seller. */
export interface Seller {
  readonly payerVat: boolean;
  readonly vatRates: CountryRules['vatRates'];
  /** The buyer's name and tax number go to the fiscal register. */
  readonly sendNameAndInn: boolean;
}

const ITEM_TYPES: Readonly<Record<PaymentItemType, FiscalPaymentItemType>> = {
  GOOD: 'commodity',
  SERVICE: 'service',
  EXCISABLE_GOOD: 'excise',
  WORK: 'job',
  PROVIDING_RID: 'intellectualActivity',
  COMPOUND_PAYMENT_ITEM: 'composite',
  ANOTHER_PAYMENT_ITEM: 'another',
};

/** A fiscal register prints no more of a name. */
const LONGEST_NAME = 128;

const text = (value: Decimal) => value.toFixed();

/** Says of a whole pack that it is one: its quantity is 1, and its price that of all that is in it. */
function printedName(row: FinalPosition): string {
  const { name } = row.assortment;
  const pack = countedPack(row);
  const full = pack ? `${name} (${pack.name})` : name;
  return full.length > LONGEST_NAME ? name : full;
}

/** The VAT of a position, as the fiscal registers of the country read it. */
export function vatOf(productVat: number | undefined, { payerVat, vatRates }: Seller): PositionVat {
  const percent = payerVat ? productVat : undefined;
  if (vatRates === 'any') return { vat: undefined, positionDetails: { vatPercent: percent } };
  const rate = vatRates.find((known) => known === percent);
  if (rate === undefined && percent !== undefined) throw new Error(`ККТ не знает ставку НДС ${percent}%.`);
  return { vat: rate === undefined ? 'NoVat' : `Vat${rate}`, positionDetails: {} };
}

function toPosition(row: FinalPosition, seller: Seller): ReceiptPosition {
  const { vat, positionDetails } = vatOf(row.vat, seller);
  const { assortment, counter, pack } = row;
  const { uom, article, packagingType, markType, partialDisposal } = assortment;
  return {
    name: printedName(row),
    uom,
    article,
    packagingType: { type: packagingType.type },
    price: text(row.priceWithDiscount),
    quantity: text(counter.quantity),
    vat,
    paymentItemType: ITEM_TYPES[assortment.paymentItemType ?? 'GOOD'],
    // On any other row each code would repeat the row's quantity.
    packSize: pack && partialDisposal && counter.kind === 'QuantityWithMark' ? text(pack.quantity) : undefined,
    marks:
      markType && counter.marks.length > 0
        ? {
            markType,
            marks: counter.marks.map(({ value, status, chzCheckResult }) => ({
              value,
              status,
              chzCheckResult: chzCheckResult && { data: chzCheckResult.data },
            })),
          }
        : undefined,
    positionDetails: {
      priceWithoutDiscount: row.price.toNumber(),
      classCode: row.countryFieldsUz?.classCode,
      ...positionDetails,
    },
  };
}

/** A paid receipt as the fiscal register prints it. `name` is the sale's number, for the log. */
export function toReceiptRecord(receipt: FinalReceipt, name: string, seller: Seller): FiscalReceiptRecord {
  const { paidSum, prepaidSum, counterparty, electronicCheck, taxSystem } = receipt;
  const nonCash = paidSum.nonCash.plus(paidSum.qr);
  const giftCards = sumBy(paidSum.giftCardsData ?? [], ({ paymentSum }) => paymentSum);
  const buyer = seller.sendNameAndInn ? counterparty : undefined;
  return {
    receiptType: receipt.isDemand ? 'Sale' : 'SaleReturn',
    name,
    taxationType: taxSystem && FISCAL_TAXATION_TYPES[taxSystem],
    cashier: { name: formatCashierName(receipt.cashier) },
    payment: { cash: text(paidSum.cash), nonCash: text(nonCash), sum: text(paidSum.cash.plus(nonCash)) },
    prepaid: text(prepaidSum.total.plus(paidSum.advance).plus(giftCards)),
    amount: text(receipt.amount()),
    counterparty: { inn: buyer?.inn ?? undefined, name: buyer?.name, emailOrPhone: electronicCheck?.value },
    isPaperless: !receipt.print && electronicCheck ? true : undefined,
    receiptExtraInfo: receipt.receiptExtraInfo,
    positions: receipt.positions.map((row) => toPosition(row, seller)),
  };
}
