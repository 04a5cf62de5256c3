/*
 * Feeds the readers JSON text and checks what they make of it: the two protocol versions on the
 * same bodies, the defaults for missing fields, and the request that is sent.
 */
import { expect, test } from 'vitest';
import { readJson } from '#shared/utils/json.ts';
import { readResultV1, readResultV2, readStatus, writeCheckRequest } from './records.ts';

const code = { cis: 'c', found: true, valid: true, verified: true, realizable: true, utilised: true, sold: null };
/**
 * Has a code and a message like an error, yet must read as Success: the presence of codesResponse
 * decides.
 */
const list = { codesResponse: [{ codes: [code], reqId: 'r', reqTimestamp: 5 }], code: 3, message: 'm' };
const nested = { codesResponse: list };

// Each body goes through both readers. A codesResponse of null is unreadable rather than an error,
// because the key is there but its list isn't.
test.each<[string, unknown, v1: string, v2: string]>([
  ['the list', list, 'unreadable', 'Success'],
  ['the list one level deeper', nested, 'Success', 'unreadable'],
  ['an error', { code: null, message: 'm' }, 'Error', 'Error'],
  ['an empty object', {}, 'Error', 'Error'],
  ['a success without its list', { codesResponse: null, message: 'm' }, 'unreadable', 'unreadable'],
  ['a code that lacks a field', { codesResponse: [{ ...list, codes: [{ cis: 'c' }] }] }, 'unreadable', 'unreadable'],
  ['nothing', null, 'unreadable', 'unreadable'],
])('%s', (_name, body, ...expected) => {
  // A reader that throws is noted as a word, so that refusing a body can be compared like any
  // other outcome.
  const kinds = [readResultV1, readResultV2].map((reader) => {
    try {
      return readJson(reader, JSON.stringify(body)).kind;
    } catch {
      return 'unreadable';
    }
  });
  expect(kinds).toEqual(expected);
});

test('what is left out has its default, and null stays', () => {
  expect(readJson(readResultV2, '{}')).toEqual({ kind: 'Error', error: { code: 0, message: '' } });
  expect(readJson(readResultV2, JSON.stringify(list))).toMatchObject({
    codesResponse: [{ isCheckedOffline: false, inst: null, codes: [{ isTracking: false, sold: null, groupIds: [] }] }],
  });
  // The status has no defaults: one missing field fails the reading, and the message names it.
  expect(() => readJson(readStatus, '{"tspiotId":"1","kktSerial":"2","fnSerial":"3"}')).toThrow('kktInn: missing');
});

test('the codes go as they are and as the Base64 of their UTF-8', () => {
  const client = { name: 'n', version: '1', id: 'i', token: 't' };
  // "ж" is the two bytes D0 B6 in UTF-8, hence "0LY=".
  expect(JSON.parse(writeCheckRequest(['a', 'ж'], client))).toEqual({
    codes: ['YQ==', '0LY='],
    cis: ['a', 'ж'],
    client_info: client,
  });
});
