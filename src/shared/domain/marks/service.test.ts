/*
 * Tests the marking-code service from outside: recognising codes of each group, restoring lost
 * separators, reading GTIN, serial, weight and price, and the editor's verdicts. The sample codes
 * below are built from one GTIN, and their part lengths decide which group they fit, so changing a
 * sample's length changes what it tests. The service is one shared object whose country the tests
 * switch, and it is set back to Russia after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { cyrillicToLatin, latinToCyrillic } from '../../keyboard/layout.ts';
import { Decimal } from '../decimal.ts';
import { MarkType } from '../goods.ts';
import { asPrinted } from './code-text.ts';
import { MARK_EDITOR_ERROR, type MarkEditorOptions } from './editor-rules.ts';
import { findPackByMark, findScannedPack } from './scanned-pack.ts';
import { getGtinWithSerial, marksService } from './service.ts';
import { isValidMrc } from './tobacco.ts';
import { findTrackingType, TRACKING_TYPES } from './tracking/types.ts';

const GS = '\u001D';
const GTIN = '04600000000017';
/**
 * The lengths matter: a serial of 13, a key identifier of 4 and a key of 43 + 1 = 44 characters
 * make the key-pair layout.
 */
const keyPair = `01${GTIN}21serial-13chrs${GS}91EE06${GS}92${'k'.repeat(43)}=`;
const shortKey = `01${GTIN}21serial-13chrs${GS}93dGVz`;
/**
 * After the GTIN come a serial of 7, the price AAo8 and the key "key+", 29 characters in all. The
 * first 21 are GTIN and serial, which is why slice(0, 21) recurs below.
 */
const pack = `${GTIN}Abc-123AAo8key+`;
const carton = `01${GTIN}21Abc-123${GS}8005012345${GS}93dGVz`;

/**
 * Keyed by the form of a tracking type. A form without a sample is skipped by the loop below.
 */
const SAMPLES = { keyPair, shortKey, eitherKey: shortKey, beer: shortKey, tobacco: pack, empty: undefined };

// updateCountryInstance changes the shared object in place, so without this the rules of one test
// would leak into the next, even after a failure.
afterEach(() => marksService.updateCountryInstance('ru'));

test('the full code of each Russian group belongs to its group and gives GTIN and serial', () => {
  for (const markType of Object.values(MarkType)) {
    const type = findTrackingType('RU', markType);
    const code = type && SAMPLES[TRACKING_TYPES[type].form];
    if (!code) continue;
    expect(marksService.validateMarkByType(code, markType), markType).toBe(true);
    expect(marksService.validateMarkByType(`${GS}${code}`, markType), markType).toBe(true);
    expect(marksService.getGtin(code)).toBe(GTIN);
    expect(cyrillicToLatin(latinToCyrillic(code)), 'scanned with the keyboard left in Russian').toBe(code);
    // A character less leaves a key of 43 or 3, or a tobacco pack of 28 where the pattern takes
    // 21, 25 or 29.
    expect(marksService.validateMarkByType(code.slice(0, -1), markType), `${markType} cut short`).toBe(false);
  }
});

// Without separators the serial under 21 runs to the end of the text, so the shoe code loses its
// keys; the carton still passes because its pattern asks for no separator. A volume narrows the
// possible groups to beer, so the same text fails for water. The last case hides a Cyrillic letter
// in the serial, which the allowed character set refuses.
test.each([
  ['weighed milk', 'MILK', `${shortKey}${GS}3103001250`, true],
  ['milk with its expiry date', 'MILK', `01${GTIN}21serial${GS}17250101${GS}93dGVz`, true],
  ['separators lost', 'SHOES', keyPair.replaceAll(GS, ''), false],
  ['shoes sold as milk', 'MILK', keyPair, false],
  ['a barcode', 'MILK', '4600000000017', false],
  ['a keg of beer', 'BEER_ALCOHOL', `${shortKey}${GS}3351000300`, true],
  ['a volume on water', 'WATER', `${shortKey}${GS}3351000300`, false],
  ['hookah tobacco with identifiers', 'OTP', `01${GTIN}21Abc-123${GS}93dGVz`, true],
  ['beer with a serial of seven', 'BEER_ALCOHOL', `01${GTIN}21Abc-123${GS}93dGVz`, true],
  ['a carton without separators', 'TOBACCO', carton.replaceAll(GS, ''), true],
  ['a character that no code holds', 'WATER', shortKey.replace('serial', 'seriаl'), false],
] as const)('%s', (_name, markType, code, isValid) => {
  expect(marksService.validateMarkByType(code, markType)).toBe(isValid);
});

test.each([
  ['shoes', keyPair],
  ['water', shortKey],
  ['milk', `01${GTIN}21serial${GS}93dGVz`],
  ['weighed cheese', `${shortKey}${GS}3103001250`],
  ['a keg', `${shortKey}${GS}3351000300`],
  ['hookah tobacco', `01${GTIN}21Abc-123${GS}93dGVz`],
  ['a carton', carton],
  ['a carton without its key', `01${GTIN}21Abc-123${GS}8005129000`],
  ['an Uzbek pack', `01${GTIN}21Abc-123${GS}93longkey8`],
  ['an Uzbek kettle', `01${GTIN}21${'9'.repeat(20)}${GS}91EE06${GS}92${'k'.repeat(44)}`],
])('a scanner that leaves out the separators has read the code of %s all the same', (_name, code) => {
  // A text that has its separators must come back untouched, and one without them, behind a
  // leading "è", must regain them. The table varies the serial (6, 7, 13 and 20 characters) and
  // the key (4, 8 and 44).
  expect([asPrinted(code), asPrinted(`è${code.replaceAll(GS, '')}`)]).toEqual([code, code]);
});

// In the third text nothing marks where the serial ends and the date begins, so it must stay as it
// is.
test.each([pack, '4600000000017', `01${GTIN}21serial1725010193dGVz`])('nobody guesses at the parts of %s', (code) => {
  expect(asPrinted(code)).toBe(code);
});

test('a code keeps its product, short text and weight', () => {
  // The GTIN survives lost separators because the element under 01 has a fixed length of 16; the
  // serial would not.
  expect(marksService.getGtin(keyPair.replaceAll(GS, ''))).toBe(GTIN);
  // Here the separator is spelled out as six characters, a backslash and u001d, which
  // parseTagToValue turns back into the real one.
  expect(marksService.getGtin(keyPair.replaceAll(GS, '\\u001d'))).toBe(GTIN);
  expect(marksService.getGtin('4600000000017')).toBeUndefined();
  expect(marksService.getSerial(carton)).toBe('Abc-123');
  expect(marksService.getWeight(`è${shortKey}${GS}3103001250`)).toBe(1.25);
  expect(marksService.getGtinWithSerial(shortKey)).toBe(`(01)${GTIN}(21)serial-13chrs`);
  expect(marksService.getGtinWithSerial(pack)).toBe(pack.slice(0, 21));
  expect(getGtinWithSerial(`${GS}${pack}`)).toBe(pack.slice(0, 21));
  // 2 + 14 + 2 + 13 = 31 characters: both identifiers, GTIN and serial. Unlike the service's
  // method of the same name, this function gives a true beginning of the code, without brackets.
  expect(getGtinWithSerial(shortKey)).toBe(shortKey.slice(0, 31));
});

test('Uzbek codes go by their own rules, and so does Kazakh tobacco', () => {
  // A method taken off the object keeps the rules it was created with, since a change of country
  // replaces the methods. Holders must therefore call through marksService; the check on ALCOHOL
  // below shows the difference.
  const kept = marksService.validateMarkByType;
  const codes = {
    TOBACCO: `${GTIN}Abc-123longkey8`,
    ALCOHOL: `01${GTIN}21Abc-123${GS}93dGVz`,
    BEER: shortKey,
    WATER: shortKey,
    HOME_APPLIANCE: `01${GTIN}21${'s'.repeat(20)}${GS}91EE06${GS}92${'k'.repeat(44)}`,
  } as const;
  marksService.updateCountryInstance('uz');
  for (const [markType, code] of Object.entries(codes)) {
    expect(marksService.validateMarkByType(code, markType as MarkType), markType).toBe(true);
    expect(marksService.getGtin(code)).toBe(GTIN);
  }
  expect(marksService.validateMarkByType(`01${GTIN}21Abc-123${GS}93longkey8`, 'TOBACCO')).toBe(true);
  expect(kept(codes.ALCOHOL, 'ALCOHOL')).toBe(false);

  // The first four characters of the longer key would otherwise be read as a price in base 80.
  expect(marksService.getMrc(codes.TOBACCO, 'TOBACCO').toNumber(), 'a key is no price').toBe(0);
  const packs = [codes.TOBACCO, `${GTIN}Xyz-123otherkey`, `01${GTIN}21Pqr-123${GS}93longkey8`];
  for (const [index, code] of packs.entries()) {
    // The third code has the shape of a Russian carton, yet must count as a single pack and not be
    // refused for mixing. The constant shop is declared further down, which works because this
    // body runs only after the module has loaded.
    expect(marksService.validateMark(code, shop, packs.slice(0, index)), code).toBeUndefined();
  }

  // Here the two rule sets part: tobacco goes by the Uzbek one, so a Russian carton fails, while
  // shoes still go by the Russian one.
  marksService.updateCountryInstance('kz');
  expect(marksService.validateMarkByType(codes.TOBACCO, 'TOBACCO')).toBe(true);
  expect(marksService.getMrc(codes.TOBACCO, 'TOBACCO').toNumber(), 'nor is it there').toBe(0);
  expect(marksService.validateMarkByType(carton, 'TOBACCO')).toBe(false);
  expect(marksService.validateMarkByType(keyPair, 'SHOES')).toBe(true);
});

// AAo8 has the digits 0, 0, 40 and 60, so 40 × 80 + 60 = 3260, or 32.60. Four question marks are
// the largest value, 80⁴ − 1 = 40959999, and "(" is no digit, which makes the price 0. A carton's
// code cut off after its serial has 25 characters and also fits the single-pack pattern, where
// "-123" would pass for a price. In the last case 8005 is followed by five digits instead of six.
test.each([
  [pack, 'TOBACCO', 32.6],
  [pack, 'OTP', 0],
  [`${GTIN}Abc-123????`, 'TOBACCO', 409599.99],
  [`${GTIN}Abc-123(key`, 'TOBACCO', 0],
  [pack.slice(0, 21), 'TOBACCO', 0],
  [carton, 'TOBACCO', 123.45],
  [`01${GTIN}21Abc-123`, 'TOBACCO', 0],
  [`01${GTIN}21Abc-123800512345`, 'TOBACCO', 0],
] as const)('the retail price that %s carries as %s is %d', (code, markType, mrc) => {
  expect(marksService.getMrc(code, markType).toNumber()).toBe(mrc);
});

test('a retail price is held against the minimum in force', () => {
  // Minimums are in hundredths, so 12900 stands against a price of 129. With a moment in the past
  // only currentEmc counts; with one in the future the lower of the two does, here 119.
  const emc = { currentEmc: 12900, oldEmc: 11900 };
  const isValid = (mrc: number, moment: string) => isValidMrc(new Decimal(mrc), { ...emc, moment });
  expect(isValid(129, '2020-01-01 00:00:00')).toBe(true);
  expect(isValid(128.99, '2020-01-01 00:00:00')).toBe(false);
  expect(isValid(119, '2999-01-01 00:00:00')).toBe(true);
  expect(isValidMrc(new Decimal(1), { moment: '2020-01-01' })).toBe(true);
});

/**
 * The price equals the one in the sample pack, and the 13-digit barcode has to be extended to
 * match the 14-digit GTIN.
 */
const shop: MarkEditorOptions = {
  markType: 'TOBACCO',
  packs: [{ barcode: GTIN.slice(1), quantity: 10 }],
  price: new Decimal(32.6),
};
const otherPack = `${GTIN}Xyz-123AAo8key+`;

// Each row changes one thing in a sale that is otherwise accepted. AABA reads as 80, or 0.80,
// against 32.60 on the first pack. The carton carries 123.45 for 10 pieces, a tenth of which is
// 12.345. The minimum of 9900 is 99 units, above the pack's 32.60, but a pack that carries no
// price isn't held against it.
test.each([
  ['another pack at the same price', otherPack, {}, [pack], undefined],
  ['the same pack', pack, {}, [pack], 'DUPLICATE'],
  ['no code', '4600000000017', {}, [], 'INVALID_FORMAT'],
  ['a carton among packs', carton, {}, [pack], 'TOBACCO_ONLY_SINGLE'],
  ['a pack among cartons', pack, {}, [carton], 'TOBACCO_ONLY_PACKS'],
  ['a carton that the product does not know', carton, { packs: [] }, [], 'TOBACCO_PACK_NOT_FOUND'],
  ['a pack at another price', `${GTIN}Xyz-123AABAkey+`, {}, [pack], 'TOBACCO_DIFFERENT_MRC'],
  ['a carton at its price', carton, { price: new Decimal(12.345) }, [], undefined],
  ['a price that is not on the pack', pack, { price: new Decimal(30) }, [], 'TOBACCO_INVALID_MRC'],
  ['a price taken from the pack', pack, { price: new Decimal(30), tobaccoMrcControlType: 'MrcPrice' }, [], undefined],
  ['a pack without a price', pack.slice(0, 21), { emcInfo: { moment: '2020-01-01', currentEmc: 9900 } }, [], undefined],
  ['a price below the minimum', pack, { emcInfo: { moment: '2020-01-01', currentEmc: 9900 } }, [], 'MRC_LESS_THAN_EMC'],
  ['a return of what was not sold', pack, { refundMarks: [otherPack] }, [], 'REFUND_NOT_FOUND_IN_POSITION'],
  [
    'an eleventh code offline',
    pack,
    { isOfflineMode: true },
    Array(10).fill(otherPack),
    'MAX_OFFLINE_QUANTITY_EXCEEDED',
  ],
] as const)('the editor judges %s', (_name, code, options, marks, error) => {
  expect(marksService.validateMark(code, { ...shop, ...options }, marks)).toBe(error && MARK_EDITOR_ERROR[error]);
});

test('a pack by its mark is one of tobacco', () => {
  const packs = [{}, { barcode: GTIN }];
  // indexOf gives -1 where no pack was found. The entry without a barcode must be passed over, and
  // shortKey finds nothing although its GTIN matches, because it is no tobacco carton.
  expect([carton, pack, shortKey].map((code) => packs.indexOf(findPackByMark(packs, code)!))).toEqual([1, -1, -1]);
});

test.each([
  ['drinks under one film', shortKey, GTIN, false, 6],
  ['a carton', carton, GTIN, false, 6],
  ['a single pack of tobacco', pack, GTIN, false, undefined],
  ['a single bottle', shortKey, '4600000000024', false, undefined],
  ['what is also sold piece by piece', shortKey, undefined, true, 6],
] as const)('the code of %s stands for as many items as are in it', (_name, code, barcode, partialDisposal, items) => {
  // The first pack is the fallback only under partialDisposal, and then even without a barcode. A
  // single tobacco pack gives nothing although its GTIN equals the barcode.
  expect(findScannedPack({ packs: [{ barcode, quantity: 6 }], partialDisposal }, [code])?.quantity).toBe(items);
});
