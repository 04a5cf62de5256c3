/*
 * Checks which part of which sold row comes back after a scan, and when `addScanned` answers in
 * words instead. The cases share one sale, `ROWS`, and tell rows apart by their index in it: the
 * index in `found.rows`, the key in the parts map and `scanned` in the answer all mean the same
 * row. Prices, cut rows and kegs have sales of their own further down, and the last test covers
 * `isMeasured` alone.
 */
import { expect, it } from 'vitest';
import {
  addScanned,
  isMeasured,
  type ReturnableRow,
  type ReturnedPart,
  type ReturnedParts,
  type ScannedGoods,
  ticked,
} from './scanned-part.ts';

/**
 * The serial is what tells these codes apart. `rest` adds a tail, so a code in the sale can be
 * longer than the one that is scanned.
 */
const code = (serial: string, rest = '') => `010460000000002221${serial}00000000${rest}`;
const row = (fields: Partial<ReturnableRow>): ReturnableRow => ({
  ...{ name: 'Хлеб', unit: 'шт', quantity: 1, price: 5000, isFractional: false, codes: [] },
  ...fields,
});
/**
 * The order matters: the cases below name these rows by index, so a new row belongs at the end.
 */
const ROWS = [
  row({ quantity: 2 }),
  row({ quantity: 1 }),
  row({ name: 'Ботинки', quantity: 2, codes: [code('GOOD1', '\u001d91EE06'), code('GOOD2')] }),
  row({ name: 'Сыр', quantity: 0.7, isFractional: true }),
  row({ name: 'Носки', quantity: 1 }),
  row({ name: 'Сигариллы', quantity: 40, codes: [code('PACK1'), code('PACK2')], piecesOfCode: 20 }),
  row({ name: 'Сигариллы из пачки', quantity: 5, codes: [code('PACK3')], isCodeShared: true }),
  row({ name: 'Корм', quantity: 25 }),
];
/**
 * Two rows of 2 and 3 glasses under one shared code, at one price, so neither the code nor the
 * price tells which row a glass is from.
 */
const GLASSES = [2, 3].map((quantity) =>
  row({ name: 'Пиво (0,5 л)', quantity, codes: [code('KEG2')], isCodeShared: true }),
);
/**
 * One unit, yet measured: it is fractional, so less than the whole may come back.
 */
const BEER = row({ name: 'Пиво', quantity: 1, isFractional: true, codes: [code('KEG1')], isCodeShared: true });
/**
 * What a plain barcode finds. Cases for a code that is on one piece spread these objects and set
 * `isMark` to true.
 */
const BREAD = { rows: [0, 1], isMark: false };
const SHOES = { rows: [2], isMark: false };
const FOOD = { rows: [7], isMark: false };
const GONE = { rows: [], isMark: false };
const two = { quantity: 2, codes: [] };
const one = { quantity: 1, codes: [] };
/**
 * Holds the code as the sale has it, with its tail, though the case scans it without one: the
 * answer must carry the sold code and not the scanned text.
 */
const first = { quantity: 1, codes: [ROWS[2]!.codes[0]!] };
const second = { quantity: 1, codes: [ROWS[2]!.codes[1]!] };

// Each case gives the parts so far, the scanned text, what it was found to be, and either the
// changed row or words from the refusal. For the pack of 24 against a row of 25: with 1 taken
// before, 1 + 24 = 25 fits; with 2 before, only 23 fit and one is left over, so the whole scan is
// refused. The bread's refusal says 2, the quantity of its first row, and not the 3 sold in both.
it.each<[string, [number, ReturnedPart][], string, ScannedGoods, [number, ReturnedPart] | string]>([
  ['one piece a scan', [[0, one]], '4600', BREAD, [0, two]],
  ['the next row of the same product', [[0, two]], '4600', BREAD, [1, one]],
  [
    'no more than was sold',
    [
      [0, two],
      [1, one],
    ],
    '4600',
    BREAD,
    'Хлеб: в продаже осталось 2.',
  ],
  ['all pieces of a pack', [[7, one]], '4604', { ...FOOD, pieces: 24 }, [7, { quantity: 25, codes: [] }]],
  ['no pack of which a piece is missing', [[7, two]], '4604', { ...FOOD, pieces: 24 }, 'Корм: в продаже осталось 25.'],
  ['all that was weighed', [], '4601', { rows: [3], isMark: false }, [3, { quantity: 0.7, codes: [] }]],
  ['a marked piece that another scanner has read', [], code('GOOD1'), { ...SHOES, isMark: true }, [2, first]],
  ['a marked piece once', [[2, first]], code('GOOD1'), { ...SHOES, isMark: true }, [2, first]],
  ['no marked piece of another sale', [], code('GOOD3'), { ...SHOES, isMark: true }, 'нет'],
  ['no marked pieces by their barcode', [], '4602', SHOES, 'Отсканируйте код'],
  ['a piece that was sold without its code', [], code('GOOD4'), { rows: [4], isMark: true }, [4, one]],
  ['one of two packs', [], code('PACK2'), GONE, [5, { quantity: 20, codes: [code('PACK2')] }]],
  ['no piece of a whole pack', [], code('GOOD5'), { rows: [5], isMark: true, packRow: 5 }, 'только её'],
  ['one piece of an opened pack', [], code('PACK3'), GONE, [6, { quantity: 1, codes: [code('PACK3')] }]],
  ['nothing that was not sold', [], '4603', GONE, 'нет'],
])('takes back %s', (_, parts, scanned, found, expected) => {
  const answer = addScanned(ROWS, new Map(parts), scanned, found);
  // The expected row comes last in the map, so it replaces an earlier part of the same index,
  // while the other parts must come through unchanged. Of a refusal only a piece of its text is
  // compared.
  if (typeof expected === 'string') expect(answer).toContain(expected);
  else expect(answer).toEqual({ parts: new Map([...parts, expected]), scanned: expected[0] });
});

// A tick alone counts as nothing taken, so the first scan gives 1 and not 2 + 1. The third case
// ticks row 1, which must win over row 0 although row 0 comes first and is still free.
it.each<[string, number, string, ScannedGoods, ReturnedPart]>([
  ['a marked piece', 2, code('GOOD2'), { ...SHOES, isMark: true }, second],
  ['a piece of several', 0, '4600', BREAD, one],
  ['a piece whose row is not the first of its product', 1, '4600', BREAD, one],
])('takes back only the scanned one of a row that was ticked whole: %s', (_, index, scanned, found, part) => {
  const parts = new Map([[index, ticked(ROWS[index]!)]]);
  expect(addScanned(ROWS, parts, scanned, found)).toEqual({ parts: new Map([[index, part]]), scanned: index });
});

it('leaves to the cashier which of two prices comes back, unless a row is ticked or the code tells', () => {
  // The last two prices differ by one kopeck, which counts as the same price; the first differs
  // from both by far more.
  const rows = [94_430, 121_410, 121_409].map((price) => row({ name: 'Футболка', price }));
  const found = { rows: [0, 1, 2], isMark: false };
  const scan = (...parts: [number, ReturnedPart][]) => addScanned(rows, new Map(parts), '4605', found);
  expect(scan()).toContain('по разной цене');
  // Row 1 is used up, but rows 0 and 2 are still free at different prices, so the question stays
  // open.
  expect(scan([1, one])).toContain('по разной цене');
  // The tick has already chosen the row, so the prices are not compared.
  expect(scan([1, ticked(rows[1]!)])).toEqual({ parts: new Map([[1, one]]), scanned: 1 });
  // What is left has one price, but for the rounding.
  expect(scan([0, one])).toMatchObject({ scanned: 1 });

  // With one code in each row the scanned code finds its row by itself; the barcode still can't,
  // and the answer asks for the code in place of naming the prices.
  const marked = rows.map((each, index) => ({ ...each, codes: [code(`SHIRT${index}`)] }));
  expect(addScanned(marked, new Map(), '4605', found)).toContain('Отсканируйте код');
  expect(addScanned(marked, new Map(), code('SHIRT1'), { ...found, isMark: true })).toMatchObject({ scanned: 1 });
});

it('takes back whole what has one code, though its price has cut it into two rows', () => {
  const codes = [code('CHEESE')];
  // Both rows carry the same code, and neither 0.584 nor 0.638 equals the one piece that a code
  // stands for. One scan therefore takes both rows whole and points to the first.
  const halves = [0.584, 0.638].map((quantity) =>
    row({ name: 'Сыр', unit: 'кг', quantity, isFractional: true, codes }),
  );
  expect(addScanned(halves, new Map(), codes[0]!, { rows: [0, 1], isMark: true })).toEqual({
    parts: new Map(halves.map(({ quantity }, index) => [index, { quantity, codes }])),
    scanned: 0,
  });
});

it('takes back one glass a scan, from one row of the keg after the other', () => {
  const codes = [code('KEG2')];
  let parts: ReturnedParts = new Map();
  // The row and its quantity after each scan: row 0 fills up to its 2 glasses before row 1 gets
  // its first.
  for (const [scanned, quantity] of [
    [0, 1],
    [0, 2],
    [1, 1],
  ] as const) {
    const answer = addScanned(GLASSES, parts, codes[0]!, { rows: [0, 1], isMark: true });
    // Each answer is compared with these parts, which then go into the next scan. The shared code
    // stays with the row however few of its glasses come back.
    parts = new Map([...parts, [scanned, { quantity, codes }]]);
    expect(answer).toEqual({ parts, scanned });
  }
  // With 2 of 2 and 3 of 3 taken no row is free, so one more scan is refused.
  const full = new Map(GLASSES.map(({ quantity }, index) => [index, { quantity, codes }]));
  expect(addScanned(GLASSES, full, codes[0]!, { rows: [0, 1], isMark: true })).toContain('осталось');
});

it('takes back a part by its quantity where no code names a piece', () => {
  // Bread is named once: its second row has a quantity of 1 and can't be divided. Shoes and whole
  // packs are left out because their codes name what comes back.
  expect([...ROWS, BEER].filter(isMeasured).map(({ name }) => name)).toEqual([
    'Хлеб',
    'Сыр',
    'Сигариллы из пачки',
    'Корм',
    'Пиво',
  ]);
});
