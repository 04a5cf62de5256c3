/*
 * Runs the same code facts through the online reader and verdict and through those of the ESP
 * service, so that the two paths can't drift apart unnoticed. Each case goes out as JSON text and
 * comes back through the real readers, which puts their defaults and refusals under test as well.
 * Further cases cover the ESP service's offline answers, the price and unit fields, and malformed
 * answers.
 */
import { expect, test } from 'vitest';
import { readJson } from '#shared/utils/json.ts';
import { type ESPPiotResult, readResultV2 } from './esp/records.ts';
import { mapCodeResponses } from './esp/verdict.ts';
import { readCheckAnswer } from './online/records.ts';
import { judgeAnswer } from './online/verdict.ts';

/**
 * Noon in Moscow is 09:00 UTC, so the case expiring at `09:00:00.000Z` falls exactly on this
 * moment and still passes, while `11:59:59` without a zone is one second late.
 */
const NOW = Date.parse('2024-05-10T12:00:00+03:00');
/** The fields that every answer has; what is left out has its default. */
const good = { cis: 'c', valid: true, verified: true, found: true, realizable: true, utilised: true };
/**
 * Not realizable by itself: only the gray zone or a producer number equal to the seller's lets it
 * pass.
 */
const tobacco = { ...good, realizable: false, groupIds: [3] };

/** What the ESP service says of the same code. */
function judgeByEsp(code: object, inn?: string, isCheckedOffline?: boolean | null) {
  // `JSON.stringify` drops an undefined `isCheckedOffline` but keeps a null one, so the first
  // table sends no such field and the last row of the second sends an explicit null.
  const answer = { codesResponse: [{ code: 5, codes: [code], reqId: 'r', reqTimestamp: NOW, isCheckedOffline }] };
  const { codesResponse } = readJson(readResultV2, JSON.stringify(answer)) as ESPPiotResult & { kind: 'Success' };
  return mapCodeResponses(codesResponse, inn)[0];
}

function judge(code: object, inn?: string) {
  // The surplus field `new` shows that a field the reader doesn't know leaves the answer readable.
  const answer = readJson(readCheckAnswer, JSON.stringify({ codes: [code], reqId: 'r', reqTimestamp: NOW, new: 1 }));
  return judgeAnswer(answer, inn).marks[0];
}

// The last column is what the ESP service says where its words differ from the online ones. Only
// expired gray-zone tobacco needs it: the online verdict looks at `realizable`, which is false,
// and the ESP one names the expiry.
test.each<[string, object, string, inn?: string, byEsp?: string]>([
  ['only what every answer has', good, 'Проверка успешна'],
  ['not found and sold', { ...good, found: false, sold: true }, 'Код не найден'],
  ['not applied', { ...good, utilised: false }, 'Код не нанесен на упаковку'],
  ['not verified', { ...good, verified: false }, 'Неверный формат КМ'],
  ['sold', { ...good, sold: true }, 'Код выведен из оборота'],
  [
    'blocked',
    { ...good, isBlocked: true },
    'Розничная продажа товара заблокирована по решению органа государственной власти',
  ],
  ['another owner’s', { ...good, isTracking: true, isOwner: false }, 'Код маркировки не принадлежит вашей организации'],
  ['tracked, no word on the owner', { ...good, isTracking: true }, 'Проверка успешна'],
  ['another owner’s, not tracked', { ...good, isOwner: false }, 'Проверка успешна'],
  ['not in circulation', { ...good, realizable: false, grayZone: true, groupIds: [5] }, 'Код не введен в оборот'],
  ['tobacco in the gray zone', { ...tobacco, grayZone: true }, 'Проверка успешна'],
  ['tobacco without a word on the gray zone', tobacco, 'Код не введен в оборот', '77'],
  ['tobacco of our own', { ...tobacco, producerInn: '77' }, 'Проверка успешна', '77'],
  ['tobacco of a producer, seller unknown', { ...tobacco, producerInn: '77' }, 'Код не введен в оборот'],
  [
    'tobacco in the gray zone, expired',
    { ...tobacco, grayZone: true, expireDate: '2024-05-09' },
    'Код не введен в оборот',
    undefined,
    'Истек срок годности',
  ],
  ['on its last day', { ...good, expireDate: '2024-05-10' }, 'Проверка успешна'],
  ['a day late', { ...good, expireDate: '2024-05-09' }, 'Истек срок годности'],
  ['expiring this moment', { ...good, expireDate: '2024-05-10T09:00:00.000Z' }, 'Проверка успешна'],
  ['a second late in Moscow', { ...good, expireDate: '2024-05-10 11:59:59' }, 'Истек срок годности'],
  ['a date that cannot be read', { ...good, expireDate: 'скоро' }, 'Проверка успешна'],
])('%s', (_name, code, description, inn, byEsp = description) => {
  // One status serves both services, so they may differ in the reason but not in whether the code
  // passes.
  const cisStatus = { name: description === 'Проверка успешна' ? 'OK' : 'INVALID' };
  expect(judge(code, inn)).toMatchObject({ cis: 'c', cisStatus, description });
  expect(judgeByEsp(code, inn)?.mark).toMatchObject({ cis: 'c', cisStatus, description: byEsp });
});

// In an answer checked offline the sold flag doesn't refuse a code, but a block does. Null counts
// as checked online, where sold refuses again.
test.each([
  ['offline, sold', { ...good, sold: true }, true, 'OK OFFLINE'],
  ['offline, blocked', { ...good, isBlocked: true }, true, 'INVALID OFFLINE'],
  ['no word on where', { ...good, sold: true }, null, 'INVALID ONLINE'],
])('the ESP service: %s', (_name, code, isCheckedOffline, expected) => {
  const result = judgeByEsp(code, undefined, isCheckedOffline);
  expect(`${result?.mark.cisStatus.name} ${result?.validationType?.name}`).toBe(expected);
});

test('price and units pass on for the groups that are held to them', () => {
  // The price passes through as a string of the same number, 12000 to '12000', with no conversion.
  // Group 12 gets both price and quantity, group 16 the price alone, and a code without groups
  // neither.
  const facts = { ...good, mrp: 12000, innerUnitCount: 20 };
  expect(judge({ ...facts, groupIds: [12] })?.productInfo).toEqual({ minPrice: '12000', quantity: 20 });
  expect(judge({ ...facts, groupIds: [16] })?.productInfo).toEqual({ minPrice: '12000', quantity: null });
  expect(judge(facts)?.productInfo).toEqual({ minPrice: null, quantity: null });
});

test('an answer that lacks a field is no answer', () => {
  // A field without a default makes the whole answer fail, even with no codes in it, and the
  // message gives the path to it. A wrong type isn't converted: 'yes' doesn't pass for true.
  expect(() => readJson(readCheckAnswer, '{"codes":[],"reqId":"r"}')).toThrow('answer.reqTimestamp: missing');
  expect(() => judge({ ...good, found: 'yes' })).toThrow('answer.codes[0].found: not a flag');
});
