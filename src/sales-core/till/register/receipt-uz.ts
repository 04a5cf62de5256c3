import type { FiscalReceiptRecord, ReceiptDetailsUz, ReceiptPosition } from '#fiscal/records.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { FinalPosition } from '#receipt/positions.ts';
import type { FinalReceipt } from '#receipt/receipts.ts';
import type { RemoteSettings } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { Allocate, fromKopecks, type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import type { SaleType } from '#shared/domain/receipt-rules.ts';
import { minBig } from '#shared/format/decimal.ts';

/** What the fiscal module of Uzbekistan wants to know that other fiscal registers don't. */
export interface ModuleFacts {
  readonly seller: RemoteSettings['legalInfo'];
  /** Millimetres. */
  readonly paperWidth: '58' | '80';
  /** Present when the money moves through an application. */
  readonly payType?: ReceiptDetailsUz['payType'];
  /** The fiscal document of the sale that a return takes back. */
  readonly soldBy?: ReceiptDetailsUz['frDocUz'];
}

/** What each row costs before points pay for a part of it. */
function sumsBeforePoints({ positions, bonusInfo }: FinalReceipt): Kopecks[] {
  const sums = positions.map(({ amount }) => toKopecks(amount));
  const points = bonusInfo?.spend ?? 0;
  // A free row gets no part of the points, not even what rounding leaves.
  const paid = sums.filter((sum) => sum > 0);
  if (points === 0 || paid.length === 0) return sums;
  const whole = paid.reduce((total, sum) => total + sum, 0) + points * 100;
  const parts = Allocate(kopecks(whole), paid);
  return sums.map((sum) => (sum > 0 ? parts.shift()! : sum));
}

/** The module reckons with price less discount less points: together they give the row's sum to the tiyin. */
function withModuleFields(
  position: ReceiptPosition,
  row: FinalPosition,
  sum: Kopecks,
  points: number | undefined,
): ReceiptPosition {
  const { counter, pack, assortment, countryFieldsUz } = row;
  const upToTiyin = (price: Decimal) => price.round(2, 3);
  // The module gets the price times the quantity, rounded in binary numbers.
  const sumAt = (price: Decimal) => Math.round(price.toNumber() * counter.quantity.toNumber() * 100);
  const unitSum = fromKopecks(sum).div(counter.quantity);
  const own = upToTiyin(row.price);
  const price = sumAt(own) < sum ? upToTiyin(unitSum) : own;
  return {
    ...position,
    price: unitSum.toFixed(),
    positionDetails: {
      ...position.positionDetails,
      priceWithoutDiscount: price.toNumber(),
      discount: new Decimal(sumAt(price) - sum).div(100).div(counter.quantity).toFixed(),
      other: points,
      // The points as the service has spread them over the rows.
      ownOther: points && fromKopecks(kopecks(sum - toKopecks(row.amount))).toFixed(),
      barcode: pack?.barcode ?? assortment.barcodes?.[0],
      packageCode: countryFieldsUz?.packageCode,
      ownerType: countryFieldsUz?.ownerType as SaleType | undefined,
    },
  };
}

/** A receipt for the fiscal module of Uzbekistan. */
export function toModuleRecord(
  record: FiscalReceiptRecord,
  receipt: FinalReceipt,
  { eps, cardType }: Pick<SalePayment, 'eps' | 'cardType'>,
  { seller, paperWidth, payType, soldBy }: ModuleFacts,
): FiscalReceiptRecord {
  const { prepaidSum, paidSum, positions, bonusInfo } = receipt;
  const { legalTitle = '', address = '', inn = '' } = seller ?? {};
  const prepaid = new Decimal(record.prepaid ?? 0);
  const sums = sumsBeforePoints(receipt);
  // The change has left the drawer again, and the module's report counts the cash that it is told.
  const cash = minBig(
    paidSum.cash,
    receipt
      .amount()
      .minus(prepaid)
      .minus(record.payment.nonCash ?? 0),
  );
  return {
    ...record,
    payment: { ...record.payment, cash: cash.toFixed(), sum: cash.plus(record.payment.nonCash ?? 0).toFixed() },
    // Nobody asks for a contact here: the module sends its receipt to the contact that it knows of the buyer.
    counterparty: {
      ...record.counterparty,
      emailOrPhone: record.counterparty?.emailOrPhone ?? (receipt.counterparty?.phone || undefined),
    },
    positions: record.positions.map((position, index) =>
      withModuleFields(position, positions[index]!, sums[index]!, bonusInfo?.spend),
    ),
    receiptDetails: {
      payType,
      qrToken: eps?.qrToken || undefined,
      legalTitle,
      address,
      inn,
      printerSize: paperWidth,
      paycheckNumber: record.name,
      // Whose card pays may have been chosen before the customer paid in another way.
      cardType: paidSum.nonCash.gt(0) && payType === undefined ? cardType : undefined,
      prepaidDetails: prepaid.gt(0)
        ? { cash: prepaidSum.cash.toFixed(), nonCash: prepaid.minus(prepaidSum.cash).toFixed() }
        : undefined,
      frDocUz: soldBy,
    },
  };
}
