/*
 * Checks the formatter from two sides: the joined text of the parts, and the kinds given to keys
 * and literals.
 */
import { expect, test } from 'vitest';
import { formatJson } from './format-json.ts';

const textOf = (code: string) =>
  formatJson(code)
    .map((part) => part.text)
    .join('');

// Punctuation inside a string must not break lines, the long number and 1.50 must keep their
// digits, and the last two rows are no JSON.
test.each([
  [
    '{"a":[1,{}],"b":{"c":"x, {y}: \\"z\\""}}',
    '{\n    "a": [\n        1,\n        {}\n    ],\n    "b": {\n        "c": "x, {y}: \\"z\\""\n    }\n}',
  ],
  ['[12345678901234567890, 1.50]', '[\n    12345678901234567890,\n    1.50\n]'],
  ['"text"', '"text"'],
  ['{"a":1', '{"a":1'],
  ['нет связи', 'нет связи'],
])('%s', (code, shown) => {
  expect(textOf(code)).toBe(shown);
});

test('keys and literals are told apart', () => {
  expect(formatJson('{"k":"v","n":-1.5e3,"w":null}').filter((part) => part.kind !== 'plain')).toEqual([
    { kind: 'key', text: '"k"' },
    { kind: 'text', text: '"v"' },
    { kind: 'key', text: '"n"' },
    { kind: 'number', text: '-1.5e3' },
    { kind: 'key', text: '"w"' },
    { kind: 'word', text: 'null' },
  ]);
});
