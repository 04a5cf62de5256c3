/*
 * Feeds whole slips to readSlip: approved payments, a return and a cancellation must be read in
 * full, while a slip with a doubtful or missing part must give undefined.
 */
import { expect, it } from 'vitest';
import { readSlip } from './read-slip.ts';

const slip = (...lines: string[]) =>
  ['БАНК', 'ТЕРМИНАЛ: 10000333', ...lines, 'КАРТА: **** 4242', 'RRN: 518204824256'].join('\r\n');
/**
 * Months count from 0, so 6 is July; the slip's clock is read as if it were UTC.
 */
const at = Date.UTC(2026, 6, 1, 13, 20, 44);

// The fee of 0.00 is dropped and the repeated 179,00 counts once, so one sum of 17900 is left.
it.each([
  ['ЧЕК 24  ОПЛАТА', '01.07.26  13:20:44', 'СУММА (RUB): 179.00', 'КОМИССИЯ: 0.00', 'ОДОБРЕНО'],
  ['01/07/2026 13:20:44', 'Покупка', 'Итого: 179,00 руб.', 'Подпись не требуется', 'Одобрено', 'Итого: 179,00 руб.'],
  ['2026-07-01 13:20:44', 'Toʻlov', '179.00 UZS', 'Tasdiqlandi'],
])('reads what was paid from "%s"', (...lines) => {
  expect(readSlip(slip(...lines))).toEqual({ kind: 'payment', sum: 17900, at, referenceNumber: '518204824256' });
});

// ПОКУПКИ and ОПЛАТЫ aren't the whole words ПОКУПКА and ОПЛАТА, so each title has one kind.
it.each([
  ['ВОЗВРАТ ПОКУПКИ', { kind: 'return', sum: 245_152_905, at, referenceNumber: '518204824256' }],
  ['ОТМЕНА ОПЛАТЫ', { kind: 'cancellation', sum: 245_152_905, at, referenceNumber: '518204824256' }],
])('tells "%s" from a payment', (title, read) => {
  expect(readSlip(slip(title, '01.07.2026 13:20:44', 'СУММА: 2 451 529,05', 'ОДОБРЕНО'))).toEqual(read);
});

// НЕ ОДОБРЕНО contains ОДОБРЕНО as a whole word, so a declining word must outweigh an approving
// one.
it.each([
  ['that was declined', 'ОПЛАТА', '01.07.26 13:20:44', '179.00', 'ОТКЛОНЕНО'],
  ['that was not approved', 'ОПЛАТА', '01.07.26 13:20:44', '179.00', 'НЕ ОДОБРЕНО'],
  ['that says nothing of approval', 'ОПЛАТА', '01.07.26 13:20:44', '179.00'],
  ['of two kinds', 'ВОЗВРАТ: ОПЛАТА', '01.07.26 13:20:44', '179.00', 'ОДОБРЕНО'],
  ['of an unknown kind', 'ОПЛАТЫ', '01.07.26 13:20:44', '179.00', 'ОДОБРЕНО'],
  ['of two sums', 'ОПЛАТА', '01.07.26 13:20:44', '179.00', 'ДОСТУПНО 500.00', 'ОДОБРЕНО'],
  ['of two moments', 'КОПИЯ 02.07.26 09:00:00', 'ОПЛАТА', '01.07.26 13:20:44', '179.00', 'ОДОБРЕНО'],
  ['without a time', 'ОПЛАТА', '179.00', 'ОДОБРЕНО'],
  ['without seconds', 'ОПЛАТА', '01.07.26 13:20', '179.00', 'ОДОБРЕНО'],
])('takes no slip %s for an answer', (_, ...lines) => {
  expect(readSlip(slip(...lines))).toBeUndefined();
});
