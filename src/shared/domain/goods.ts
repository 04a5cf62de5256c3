import { isWeightUnit } from './weight.ts';

/** The product group of a marked product in the marking system. */
export const MarkType = {
  TOBACCO: 'TOBACCO',
  SHOES: 'SHOES',
  LP_CLOTHES: 'LP_CLOTHES',
  LP_LINENS: 'LP_LINENS',
  ELECTRONICS: 'ELECTRONICS',
  PERFUMERY: 'PERFUMERY',
  TIRES: 'TIRES',
  OTP: 'OTP',
  MILK: 'MILK',
  NCP: 'NCP',
  WATER: 'WATER',
  BEER_ALCOHOL: 'BEER_ALCOHOL',
  FOOD_SUPPLEMENT: 'FOOD_SUPPLEMENT',
  SANITIZER: 'SANITIZER',
  MEDICAL_DEVICES: 'MEDICAL_DEVICES',
  SOFT_DRINKS: 'SOFT_DRINKS',
  VETPHARMA: 'VETPHARMA',
  BICYCLE: 'BICYCLE',
  BEER_NON_ALCOHOL: 'NABEER',
  SEAFOOD: 'SEAFOOD',
  PET_FOOD: 'PET_FOOD',
  VEGETABLE_OIL: 'VEGETABLE_OIL',
  AUTO_FLUIDS: 'AUTO_FLUIDS',
  CHEMISTRY: 'CHEMISTRY',
  FURSLP: 'FURSLP',
  GROCERY: 'GROCERY',
  TOYS: 'TOYS',
  CONSERVE: 'CONSERVE',
  NOT_TRACKED: 'NOT_TRACKED',
  HOME_APPLIANCE: 'HOME_APPLIANCE',
  ALCOHOL: 'ALCOHOL',
  BEER: 'BEER',
} as const;
export type MarkType = (typeof MarkType)[keyof typeof MarkType];

/** How a product is packed, which decides whether its quantity may be fractional. */
export const PackagingType = {
  Piece: { type: 'piece', isFractional: false },
  Weight: { type: 'weight', isFractional: true },
  OnTap: { type: 'on-tap', isFractional: true },
} as const;
export type PackagingType = (typeof PackagingType)[keyof typeof PackagingType];

/** The kind of a receipt line towards the fiscal register. */
export const PaymentItemType = {
  Good: 'GOOD',
  Service: 'SERVICE',
  ExcisableGood: 'EXCISABLE_GOOD',
  Work: 'WORK',
  ProvidingRID: 'PROVIDING_RID',
  Compound: 'COMPOUND_PAYMENT_ITEM',
  Another: 'ANOTHER_PAYMENT_ITEM',
} as const;
export type PaymentItemType = (typeof PaymentItemType)[keyof typeof PaymentItemType];
export { PaymentItemType as TPaymentItem };

/** The beer groups of Russia; `BEER` and `ALCOHOL` belong to other countries. */
export const RU_BEER_MARK_TYPES: readonly MarkType[] = [MarkType.BEER_ALCOHOL, MarkType.BEER_NON_ALCOHOL];

/** Compares by `type`: copies from the bus or from a stored row are other objects. */
export function hasPackaging(packaging: { type: string } | null | undefined, expected: PackagingType): boolean {
  return packaging?.type === expected.type;
}

export function isBeerMarkType(markType: MarkType | null | undefined): boolean {
  return markType != null && RU_BEER_MARK_TYPES.includes(markType);
}

export function isOnTapBeer(
  markType: MarkType | null | undefined,
  packagingType: { type: string } | null | undefined,
): boolean {
  return isBeerMarkType(markType) && hasPackaging(packagingType, PackagingType.OnTap);
}

/** Marked milk that is sold by weight; `uom` is the label of its unit of measure. */
export function isMilkWithWeight(
  markType: MarkType | null | undefined,
  packagingType: { type: string } | null | undefined,
  uom: string | null | undefined,
): boolean {
  return hasPackaging(packagingType, PackagingType.Weight) && markType === MarkType.MILK && isWeightUnit(uom);
}
