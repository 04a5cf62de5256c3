/*
 * Checks that forgetting the receipt's messages closes the alert from `tellCashier` and leaves the
 * one from `tellFailure` open.
 */
import { expect, it, vi } from 'vitest';
import { showAlert } from '#ui-kit/index.ts';
import { forgetReceiptMessages, tellCashier, tellFailure } from './tell-cashier.ts';

vi.mock('#ui-kit/index.ts', () => ({ showAlert: vi.fn(() => ({ close: vi.fn() })) }));

it('takes with a receipt what was told about it, and nothing else', () => {
  tellCashier(new Error('Нет товара'));
  tellFailure(new Error('Нет бумаги'), 'Деньги не внесены.');
  forgetReceiptMessages();
  // Results stand in call order, each with its own `close`, hence one call, then none.
  const closed = vi.mocked(showAlert).mock.results.map(({ value }) => value.close.mock.calls.length);
  expect(closed).toEqual([1, 0]);
});
