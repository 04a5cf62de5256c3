import type { ServiceGood } from '#api/contract.ts';
import type { MarkType } from '#shared/domain/goods.ts';

export interface MarkedSample {
  name: string;
  markType: MarkType;
  barcode: string;
  /** Kopecks. */
  price: number;
  sold?: Pick<ServiceGood, 'uom' | 'packaging' | 'stock'> & {
    itemsInPack?: number;
    /** The barcode of ten packs. */
    carton?: string;
    /** What it is poured into, in litres. */
    glasses?: readonly number[];
  };
}

/** Marked goods for the sample shop; their codes stand in the README of the stand-ins. */
export const MARKED_SAMPLES: readonly MarkedSample[] = [
  {
    name: 'Сигареты «Полёт», пачка',
    markType: 'TOBACCO',
    barcode: '4600000000015',
    price: 12900,
    sold: { uom: 'шт', packaging: 'piece', carton: '4600000000084' },
  },
  { name: 'Ботинки «Тропа», 42', markType: 'SHOES', barcode: '4600000000022', price: 549000 },
  { name: 'Вода «Родник», 0,5 л', markType: 'WATER', barcode: '4600000000039', price: 4500 },
  {
    name: 'Сыр «Луговой» полутвёрдый, на развес',
    markType: 'MILK',
    barcode: '4600000000046',
    price: 95000,
    sold: { uom: 'кг', packaging: 'weight' },
  },
  {
    name: 'Сыр «Белый ручей» с плесенью, цена за грамм',
    markType: 'MILK',
    barcode: '4600000000053',
    price: 250,
    sold: { uom: 'г', packaging: 'weight', stock: 12_000 },
  },
  {
    name: 'Сигариллы «Полёт», штука',
    markType: 'OTP',
    barcode: '4600000000060',
    price: 1500,
    sold: { uom: 'шт', packaging: 'piece', itemsInPack: 20 },
  },
  {
    name: 'Пиво «Вечерняя смена» нефильтрованное, на розлив',
    markType: 'BEER_ALCOHOL',
    barcode: '4600000000077',
    price: 25990,
    sold: { uom: 'л; дм3', packaging: 'on-tap', stock: 120, glasses: [1, 0.5] },
  },
];

const GS = '\u001D';

/** A code of this product; the beginning of its serial tells what the marking system knows of it. */
export function codeOf({ markType, barcode }: MarkedSample, serial: string, grams?: number): string {
  const gtin = barcode.padStart(14, '0');
  // 129,00 is the price that a pack of cigarettes carries.
  if (markType === 'TOBACCO') return `${gtin}${serial.padEnd(7, '0').slice(0, 7)}ACBUkey+`;
  const item = `01${gtin}21${serial.padEnd(markType === 'OTP' ? 7 : 13, '0')}`;
  const weight = grams === undefined ? '' : `${GS}3103${String(grams).padStart(6, '0')}`;
  return markType === 'SHOES' ? `${item}${GS}91EE06${GS}92${'k'.repeat(43)}=` : `${item}${GS}93dGVz${weight}`;
}
