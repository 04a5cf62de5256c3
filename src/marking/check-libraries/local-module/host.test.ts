/*
 * Checks which typed hosts `correctHostIfNeeded` completes and which it gives up for the default.
 */
import { expect, test } from 'vitest';
import { correctHostIfNeeded } from './host.ts';

const HERE = 'http://localhost:5995';

// A colon without digits, a path, a capital scheme and a user name each miss the pattern.
test.each([
  ['192.168.1.20', 'http://192.168.1.20:5995'],
  ['10.0.0.7:6000', 'http://10.0.0.7:6000'],
  ['https://lm-server', 'https://lm-server:5995'],
  ['10.0.0.7:', HERE],
  ['http://10.0.0.7/', 'http://10.0.0.7:5995'],
  ['http://10.0.0.7/module', HERE],
  ['HTTP://10.0.0.7', HERE],
  ['user@10.0.0.7', HERE],
  [null, HERE],
])('the module that the settings name %s is asked at %s', (typed, address) => {
  expect(correctHostIfNeeded(typed, () => {})).toBe(address);
});
