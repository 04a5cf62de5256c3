import { product } from '#receipt/test-shop.fixture.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { Settings } from '#shared/page/settings/settings.ts';

const GOODS: NonNullable<Parameters<typeof product>[0]>[] = [
  { price: 19.99, vat: 10 },
  { price: 99.99, vat: 20, taxSystem: TaxSystem.GeneralTaxSystem },
  { price: 349.9, packagingType: PackagingType.Weight, taxSystem: TaxSystem.PatentBased },
  { price: 129.35, isDiscountProhibited: true },
  { price: 3990, markType: MarkType.SHOES, taxSystem: TaxSystem.GeneralTaxSystem },
  // A gift, alone on its receipt.
  { price: 0, taxSystem: TaxSystem.UnifiedAgriculturalTax },
];
const inUzbekistan = (good: (typeof GOODS)[number]) =>
  product({ ...good, taxSystem: undefined, vat: 12, countryFieldsUz: { classCode: '01905001' } });
const RUSSIAN_GOODS = GOODS.map((good) => product(good));
const UZBEK_GOODS = GOODS.map(inUzbekistan);

/** What the shop sells. */
export const goods = () => (Settings.get.isCountryUz ? UZBEK_GOODS : RUSSIAN_GOODS);

/** What was scanned while the last payment was unfinished: a product of its own each time. */
const LATE_GOODS: typeof RUSSIAN_GOODS = [];

export function lateGood() {
  const item = (Settings.get.isCountryUz ? inUzbekistan : product)({ price: 10 });
  LATE_GOODS.push(item);
  return item;
}

/** The goods of a sale, row by row. */
export const soldGoods = async ({ body }: Sale) =>
  body.document.positions.map(({ id }) => [...goods(), ...LATE_GOODS].find((item) => parseId(item.id).uuid === id)!);
