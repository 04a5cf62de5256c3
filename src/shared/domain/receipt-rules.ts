import type { CheckData } from './check-record.ts';
import { Decimal, type DecimalSource } from './decimal.ts';

/** How the seller came by what a position sells. */
export const SaleType = { resale: 0, selfProduced: 1, service: 2 } as const;
export type SaleType = (typeof SaleType)[keyof typeof SaleType];

/** The Uzbek electronic payment system of a receipt. `PAYME` is 0: test `payType` for absence, never for truth. */
export const PayType = { PAYME: 0, CLICK: 1, UZUM: 2 } as const;
export type PayType = (typeof PayType)[keyof typeof PayType];

export const DEFAULT_UOM = 'шт';

const FULL_PREPAYMENT_FR_TYPE = ['FullPrepaymentDeposit', 'FullPrepaymentWithdrawal'] as const;
export const PREPAYMENT_FR_TYPE = ['PrepaymentDeposit', 'PrepaymentWithdrawal', ...FULL_PREPAYMENT_FR_TYPE] as const;
export type PrepaymentReceiptType = (typeof PREPAYMENT_FR_TYPE)[number];
export type FiscalReceiptType = 'Sale' | 'SaleReturn' | PrepaymentReceiptType;

export function isPrepaymentReceiptType(type: string): type is PrepaymentReceiptType {
  return (PREPAYMENT_FR_TYPE as readonly string[]).includes(type);
}

export function isFullPrepaymentReceiptType(type: string): type is (typeof FULL_PREPAYMENT_FR_TYPE)[number] {
  return (FULL_PREPAYMENT_FR_TYPE as readonly string[]).includes(type);
}

/** What the rules below read of a position of the fiscal receipt record. */
export interface PricedPosition {
  name: string;
  /** The unit price after discounts, in currency units. */
  price: DecimalSource;
  quantity: DecimalSource;
  uom?: string;
  positionDetails?: { priceWithoutDiscount?: number };
}

/** What a register prints for a position. */
export interface PositionData {
  name: string;
  quantity: number;
  price: number;
  prepayment?: number;
}

export function positionNameByReceiptType(position: PricedPosition, receiptType: string): string {
  if (!isPrepaymentReceiptType(receiptType)) return position.name;
  return `Предоплата за ${position.name} ${position.quantity} ${position.uom ?? DEFAULT_UOM}`;
}

export function positionQuantityByReceiptType(position: PricedPosition, receiptType: string): number {
  return isPrepaymentReceiptType(receiptType) ? 1 : Number(position.quantity);
}

export function positionPriceByReceiptType(position: PricedPosition, receiptType: string): number {
  if (isFullPrepaymentReceiptType(receiptType)) return prepaymentSum(position);
  if (isPrepaymentReceiptType(receiptType)) return valueBeforeDiscounts(position);
  return Number(position.price);
}

export function positionPrepaymentByReceiptType(position: PricedPosition, receiptType: string): number | undefined {
  if (!isPrepaymentReceiptType(receiptType) || isFullPrepaymentReceiptType(receiptType)) return undefined;
  return prepaymentSum(position);
}

export function positionDataByReceiptType(position: PricedPosition, receiptType: string): PositionData {
  return {
    name: positionNameByReceiptType(position, receiptType),
    quantity: positionQuantityByReceiptType(position, receiptType),
    price: positionPriceByReceiptType(position, receiptType),
    prepayment: positionPrepaymentByReceiptType(position, receiptType),
  };
}

function prepaymentSum({ price, quantity }: PricedPosition): number {
  return new Decimal(price).times(quantity).round(2).toNumber();
}

function valueBeforeDiscounts({ price, quantity, positionDetails }: PricedPosition): number {
  // A position whose price or sum rounds to nothing is free, whatever it cost before.
  if (new Decimal(price).round(2).times(quantity).round(2).eq(0)) return 0;
  const priceWithoutDiscount = positionDetails?.priceWithoutDiscount ?? price;
  return new Decimal(priceWithoutDiscount).times(quantity).round(2).toNumber();
}

/** The industry requisite that the law wants beside a code that the marking system has checked. */
export const TAG_VALUES = {
  chzDateAtol: '2023.11.21',
  chzDateShtrih: '21.11.2023',
  chzDatePirit: '21112023',
  chzFois: '030',
  chzNumber: '1944',
  getIndustryAttribute({ reqId, reqTimestamp, inst, version }: CheckData): string {
    const instance = inst ? `&Inst=${inst}` : '';
    const moduleVersion = version ? `&Ver=${version}` : '';
    return `UUID=${reqId}&Time=${reqTimestamp}${instance}${moduleVersion}`;
  },
} as const;
