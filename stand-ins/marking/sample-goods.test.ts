import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { marksService } from '#shared/domain/marks/service.ts';
import { codeOf, MARKED_SAMPLES } from './sample-goods.ts';

test('the codes of the sample shop can be sold, and the README tells those that can be typed', () => {
  for (const sample of MARKED_SAMPLES) {
    const code = codeOf(sample, 'GOOD001');
    expect(marksService.validateMarkByType(code, sample.markType), sample.name).toBe(true);
    expect(marksService.getGtin(code)).toBe(`0${sample.barcode}`);
  }
  const cigarettes = MARKED_SAMPLES[0]!;
  expect(marksService.getMrc(codeOf(cigarettes, 'GOOD001'), 'TOBACCO').times(100).toNumber()).toBe(cigarettes.price);
  const readme = readFileSync(new URL('../README.md', import.meta.url), 'utf8');
  for (const serial of ['GOOD001', 'SOLD001', 'BLOCK01', 'EXPIR01'])
    expect(readme).toContain(codeOf(cigarettes, serial));
});
