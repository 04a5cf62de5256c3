import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import { isPositiveInteger } from '#shared/utils/objects.ts';
import { marksCheckTxt } from './texts.ts';

/** What the price rules read of the receipt position that holds a mark. Prices are in kopecks. */
export interface CheckedPosition {
  assortment: { markType?: MarkType | null };
  price: number;
  /** The price of one unit of the pack, with what a whole pack's price gives beyond whole kopecks. */
  vrUnitPrice?: number | null;
  pack?: { quantity: number } | null;
}

/** For positive values the quotient rounded up. */
export function divideAndRoundUp(value: bigint, divisor: number): bigint {
  const whole = BigInt(divisor);
  return (value + whole - 1n) / whole;
}

interface UnitPrices {
  chzMinPrice: bigint | null;
  /** Units in the pack as the marking system reports them. */
  chzPackQuantity: number | null;
  vrPackQuantity: number | null;
  vrUnitPrice: number | null;
}

/** True when a unit doesn't cost less than its share of the minimum price, or there is nothing to compare. */
export function checkChzMinUnitPrice(prices: UnitPrices): boolean {
  const { chzMinPrice, chzPackQuantity, vrPackQuantity, vrUnitPrice } = prices;
  if (!chzMinPrice || vrUnitPrice === null) return true;
  if (!isPositiveInteger(vrPackQuantity)) return vrUnitPrice >= chzMinPrice;
  const packQuantity = isPositiveInteger(chzPackQuantity) ? chzPackQuantity : vrPackQuantity;
  // A pack at its very minimum may cost a part of a kopeck less by the piece than a single one must.
  const packPrice = Math.round(vrUnitPrice * packQuantity * 100) / 100;
  return vrUnitPrice >= divideAndRoundUp(chzMinPrice, packQuantity) || packPrice >= chzMinPrice;
}

const priceTooLow = (record: ChzValidationData, minPrice: bigint): ChzValidationData => ({
  ...record,
  status: 'INVALID',
  error: { isCritical: false },
  description: marksCheckTxt('marks-check.price-below-minimum-error', {
    formattedPrice: priceInText(Number(minPrice)),
  }),
});

/** The record that takes the given one's place; nothing when that stands. */
type PriceRule = (record: ChzValidationData, position: CheckedPosition | null) => ChzValidationData | undefined;

export const overrideResultForNCP: PriceRule = (record, position) => {
  const minPrice = record.productInfo?.minPrice;
  if (record.status !== 'OK' || minPrice == null || position?.assortment.markType !== MarkType.NCP) return undefined;
  return position.price < minPrice ? priceTooLow(record, minPrice) : undefined;
};

export const overrideResultForOTP: PriceRule = (record, position) => {
  if (record.status !== 'OK' || position?.assortment.markType !== MarkType.OTP) return undefined;
  const prices = {
    chzMinPrice: record.productInfo?.minPrice ?? null,
    chzPackQuantity: record.productInfo?.quantity ?? null,
    vrUnitPrice: position.vrUnitPrice ?? null,
    vrPackQuantity: position.pack?.quantity ?? null,
  };
  const isHighEnough = checkChzMinUnitPrice(prices);
  const lines = [
    `OTP min price check: ${record.mark}`,
    ` | status: ${record.status}`,
    ...Object.entries(prices).map(([name, value]) => ` | ${name}: ${value}`),
    ` | checkChzMinUnitPriceResult: ${isHighEnough}`,
    ` | overrideResult: ${isHighEnough ? 'none' : 'INVALID'}`,
  ];
  const message = lines.map((line) => `${line}\n`).join('');
  logger.log({ logger: 'MARKS_CHECK', moment: Date.now(), level: 'info', message });
  return isHighEnough || prices.chzMinPrice === null ? undefined : priceTooLow(record, prices.chzMinPrice);
};

/** The groups whose prices are held against the marking system's minimum. */
export const PRICE_RULES: Partial<Record<MarkType, PriceRule>> = {
  [MarkType.NCP]: overrideResultForNCP,
  [MarkType.OTP]: overrideResultForOTP,
};
