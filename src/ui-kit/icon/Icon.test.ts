/*
 * Checks the box iconBox computes: an explicit viewBox is kept, and otherwise a square is derived,
 * 20 for width 30 and height 20.
 */
import { expect, test } from 'vitest';
import { iconBox } from './Icon.tsx';

test.each([
  [{}, ['24', '24', '0 0 24 24']],
  [{ size: 20 }, [20, 20, '0 0 20 20']],
  [{ size: 16, viewBox: '0 0 20 20' }, [16, 16, '0 0 20 20']],
  [{ width: 30, height: 20 }, [30, 20, '0 0 20 20']],
  [{ width: 30 }, [30, '24', '0 0 30 30']],
])('%j', (props, expected) => {
  const { width, height, viewBox } = iconBox(props);
  expect([width, height, viewBox]).toEqual(expected);
});
