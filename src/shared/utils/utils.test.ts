/*
 * Checks the small helpers for lists, records, queries, retries, addresses, versions and texts by
 * plain input and expected output. The tests share no state, apart from the fake clock that the
 * retry test installs and takes away again. Most of the inputs are edge cases: empty lists, absent
 * fields, leading zeros, separators at either end of a text.
 */
import { expect, test, vi } from 'vitest';
import { isValidIp, isValidPort, normalizeHost } from './addresses.ts';
import { sha512, simpleStringHash } from './hash.ts';
import { arrayToMapGrouppedBy, splitArray, subtractArrayBy } from './lists.ts';
import { copyFields, flattenObject, isBitSet, lazy } from './objects.ts';
import { combinePathAndParams } from './query.ts';
import { isAbortedError, isNetworkError } from './request-errors.ts';
import { retryOperation } from './retry.ts';
import { asciiToHex, joinWithComma, stringToHexColor, toCamelCase } from './texts.ts';
import { semverCheck } from './versions.ts';

test('lists are grouped, subtracted and cut', () => {
  const byLength = (text: string) => text.length;
  expect([...arrayToMapGrouppedBy(['aa', 'b', 'cc'], byLength)]).toEqual([
    [2, ['aa', 'cc']],
    [1, ['b']],
  ]);
  // Items are compared by key, not by value: "xx" has length 2 and so removes "aa", while both
  // texts of length 1 stay.
  expect(subtractArrayBy(['aa', 'b', 'ccc', 'd'], ['xx'], byLength)).toEqual(['b', 'ccc', 'd']);
  expect(splitArray([1, 2, 3, 4, 5], 2)).toEqual([
    [1, 2, 3],
    [4, 5],
  ]);
  // The chunk size is rounded up: 1 / 2 gives 1, so the second slice starts past the end and is
  // empty. The number of chunks stays as asked.
  expect(splitArray([1], 2)).toEqual([[1], []]);
  expect(splitArray([], 2)).toEqual([[], []]);
});

test('records are flattened and copied, lazy values computed once', () => {
  // Array indices become parts of the path and null counts as a leaf. An empty object has no
  // leaves, so `none` leaves no trace.
  expect(flattenObject({ a: { b: 1, c: [2, 3], none: {} }, d: null })).toEqual({
    'a.b': 1,
    'a.c.0': 2,
    'a.c.1': 3,
    d: null,
  });
  // A field that is present but undefined still overwrites the target's value.
  expect(copyFields({ id: 1, name: 'a' }, { name: undefined, own: 2 })).toEqual({ id: 1, name: undefined, own: 2 });
  // Fails the first time and gives undefined afterwards.
  const compute = vi.fn<() => undefined>().mockImplementationOnce(() => {
    throw new Error('not yet');
  });
  const value = lazy(compute);
  expect(() => value.value).toThrow('not yet');
  // Undefined is a result worth keeping too: `lazy` wraps it in an object, so the second read
  // doesn't compute again. That makes two calls in all, one failed and one successful.
  expect([value.value, value.value]).toEqual([undefined, undefined]);
  expect(compute).toHaveBeenCalledTimes(2);
  // In -1 all 32 bits are set, the sign bit 31 included.
  expect([isBitSet(0b100, 2), isBitSet(0b100, 1), isBitSet(-1, 31)]).toEqual([true, false, true]);
});

test.each([
  [5, [2000, 3000, 4000, 5000]],
  [1, []],
  [undefined, []],
])('an operation is repeated up to %s times', async (maxAttempts, waits) => {
  // With a fake clock the waits take no real time.
  vi.useFakeTimers();
  const delay = vi.fn((attempt: number) => attempt * 1000);
  const operation = vi.fn(async () => 'busy');
  const result = retryOperation({ operation, retryCondition: (answer) => answer === 'busy', delay, maxAttempts });
  // Exactly the sum of the four waits, 2000 + 3000 + 4000 + 5000. The first is 2000 because
  // `delay` gets the number of the coming attempt, 2.
  await vi.advanceTimersByTimeAsync(14_000);
  await expect(result).resolves.toBe('busy');
  expect(delay.mock.results.map(({ value }) => value)).toEqual(waits);
  // No wait follows the last attempt, so the operation runs once more than it waits; without
  // `maxAttempts` it runs once.
  expect(operation).toHaveBeenCalledTimes(waits.length + 1);
  vi.useRealTimers();
});

test('addresses are put in their normal form and checked', () => {
  const hosts = [
    ['192.168.0.10:5995', 'http'],
    ['HTTP://LOCALHOST:8080/', 'https'],
    ['localhost:80', 'http'],
    ['not an address/', 'http'],
  ] as const;
  // A scheme written in the host wins over the given protocol, and port 80 is dropped as the
  // default of http.
  expect(hosts.map(([host, protocol]) => normalizeHost(host, protocol))).toEqual([
    'http://192.168.0.10:5995',
    'http://localhost:8080',
    'http://localhost',
    'http://not an address',
  ]);
  expect(['192.168.0.1', '0.0.0.0'].every(isValidIp)).toBe(true);
  expect(['192.168.0.01', '192.168.0', '1.2.3.4.5', '256.1.1.1', '1..2.3', ''].some(isValidIp)).toBe(false);
  // Leading zeros are accepted in a port, though an address part such as "01" is refused.
  expect(['1', '65535', '0080'].every(isValidPort)).toBe(true);
  expect(['0', '65536', '80a', '', undefined].some(isValidPort)).toBe(false);
  expect(combinePathAndParams('goods')).toBe('goods');
  expect(combinePathAndParams('goods', {})).toBe('goods?');
  // Null becomes an empty value and undefined drops the name. Blanks must come out as %20, as
  // `encodeURIComponent` writes them, not as the plus sign of `URLSearchParams`.
  expect(combinePathAndParams('goods', { q: 'два слова', a: { b: 1 }, x: [0], n: null, u: undefined })).toBe(
    `goods?q=${encodeURIComponent('два слова')}&a%5Bb%5D=1&x%5B0%5D=0&n=`,
  );
  expect(combinePathAndParams('goods', { type: ['a', 'b'] }, { arrayFormat: 'repeat' })).toBe('goods?type=a&type=b');
});

test('failed requests are told apart', () => {
  const errors = [
    new TypeError('Failed to fetch'),
    new DOMException('', 'TimeoutError'),
    new Error('connect ECONNREFUSED 127.0.0.1:80'),
    new Error('Unexpected token'),
    null,
  ];
  // The first counts by its type, the second by its name, the third by its message.
  expect(errors.map(isNetworkError)).toEqual([true, true, true, false, false]);
  expect(errors.map(isAbortedError)).toEqual([false, true, false, false, false]);
});

test('versions are compared by range', () => {
  expect(semverCheck('>=4.300 <5', 'Касса 4.355')).toBe(true);
  expect(semverCheck('4.354.x', '4.355')).toBe(false);
  // "07" is read as the number 7, which gives 1.7.2.
  expect(semverCheck('>=1.7.2', 'v1.07.2')).toBe(true);
  // The range is valid here; the version fails because it holds no digit.
  expect(() => semverCheck('*', 'none')).toThrow('Указана невалидная версия');
  expect(() => semverCheck('>>4', '4.355')).toThrow('Невалидный диапазон версий');
});

test('texts are hashed, coded and joined', async () => {
  expect([asciiToHex('AB'), asciiToHex('\t')]).toEqual(['4142', '9']);
  // For "abc": 97, then 97 * 31 + 98 = 3105, then 3105 * 31 + 99 = 96354, which is 17862 in
  // hexadecimal.
  expect(['', 'abc'].map(simpleStringHash)).toEqual(['0', '17862']);
  // Codes are padded to two digits here, unlike in `asciiToHex`: a tab gives "09", not "9". Short
  // texts give fewer than six digits.
  expect(['abc', 'a', '', '\t'].map(stringToHexColor)).toEqual(['#616263', '#61', '#', '#09']);
  expect(['flex-start', 'SPACE_BETWEEN', 'row reverse', '-abc', 'a--'].map(toCamelCase)).toEqual([
    'flexStart',
    'spaceBetween',
    'rowReverse',
    'abc',
    'a',
  ]);
  const names = { name: 'имя', mail: 'почту', phone: 'телефон' };
  expect(joinWithComma([], names)).toBe('');
  expect(joinWithComma(['name'], names)).toBe('имя');
  expect(joinWithComma(['name', 'mail', 'phone'], names)).toBe('имя, почту и телефон');
  // 16 + 104 + 8 makes 128 hexadecimal digits, the full 512 bits.
  expect(await sha512('abc')).toMatch(/^ddaf35a193617aba.{104}a54ca49f$/);
});
