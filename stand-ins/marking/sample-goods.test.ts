/*
 * Checks the codes built for the sample goods against the shared marks service under two
 * countries, and against the text of the README.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, test } from 'vitest';
import { marksService } from '#shared/domain/marks/service.ts';
import { createShop } from '../service/shop.ts';
import { codeOf, MARKED_SAMPLES } from './sample-goods.ts';

// The service is shared by the tests, so a country left at "uz" would carry over into the next
// one.
afterEach(() => marksService.updateCountryInstance('ru'));

test.each(['ru', 'uz'])('the codes of the marked goods can be sold in a sample shop of %s', (country) => {
  marksService.updateCountryInstance(country);
  const goods = createShop({ apiUrl: '', country }).goods.rows();
  const marked = goods.flatMap(({ name, markType, barcodes: [barcode] }) =>
    markType && barcode ? { name, markType, barcode, price: 0 } : [],
  );
  // Without this an empty list would pass, since the loop would check nothing.
  expect(marked.length).toBeGreaterThan(20);
  for (const good of marked) {
    const code = codeOf(good, 'GOOD001');
    expect(marksService.validateMarkByType(code, good.markType), good.name).toBe(true);
    // A barcode of 13 digits gains one leading zero: 4600000000015 becomes 04600000000015.
    expect(marksService.getGtin(code)).toBe(`0${good.barcode}`);
  }
});

test('a pack of cigarettes carries its price, and the README tells the codes that can be typed', () => {
  const cigarettes = MARKED_SAMPLES[0]!;
  expect(marksService.getMrc(codeOf(cigarettes, 'GOOD001'), 'TOBACCO').times(100).toNumber()).toBe(cigarettes.price);
  const readme = readFileSync(new URL('../README.md', import.meta.url), 'utf8');
  for (const serial of ['GOOD001', 'SOLD001', 'BLOCK01', 'EXPIR01'])
    expect(readme).toContain(codeOf(cigarettes, serial));
});
