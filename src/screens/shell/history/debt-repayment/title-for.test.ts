import { expect, test } from 'vitest';
import { MAX_COMMENT_TITLE_SIZE, MAX_LINE_SIZE, titleFor } from './title-for.ts';

test.each([MAX_LINE_SIZE, MAX_COMMENT_TITLE_SIZE])('up to %d characters need no title', (limit) => {
  // One letter over the limit; slice(1) drops it to land exactly on the limit.
  const longer = 'я'.repeat(limit + 1);
  expect([titleFor(longer.slice(1), limit), titleFor(longer, limit)]).toEqual(['', longer]);
});
