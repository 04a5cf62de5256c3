/*
 * Checks the receipt's list in a browser through real keys, and the choice of the prepayment
 * warning as a plain function. Rows are shown newest first, so the selection counts from the top
 * while onClick gets the place on the receipt: the two indexes run in opposite directions. The
 * tests select through receiptBody and read the result from the page.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceiptRow } from './Position.tsx';
import { getPrepaymentWarning, ReceiptBody } from './ReceiptBody.tsx';
import { receiptBody } from './selection.ts';

/**
 * The name is also the id, so an equal name in a later render means the same position.
 */
const row = (name: string, quantity = 1): ReceiptRow => ({
  id: name,
  assortment: { name },
  partialDisposal: false,
  quantity,
  price: 10_000,
  amount: quantity * 10_000,
  marks: [],
  isOnTapBeer: false,
});

const onClick = vi.fn();
const body = (positions: ReceiptRow[]) => (
  <ReceiptBody
    positions={positions}
    severalTaxSystems={false}
    discountIsCorrected={false}
    isFfdV120
    onClick={onClick}
    loadImage={async () => null}
    isCountryKz={false}
    isKaspiConnected={false}
    isNoFiscalPrepayment={false}
  />
);
const selectedName = () =>
  document.querySelector('[aria-selected=true] [data-test=receipt-position]')?.textContent?.trim();

test('the arrows walk from the newest row down, Enter opens the row that is marked', async () => {
  const rows = ['чай', 'сыр', 'хлеб'].map((name) => row(name));
  const { rerender } = await render(body(rows));
  expect(page.getByRole('option').elements()[0]!.textContent).toContain('хлеб');
  // Selecting also moves the focus to the list, which is why the keys below reach it.
  receiptBody.setFirstPositionSelected();
  await expect.poll(selectedName).toBe('хлеб');
  // From 0 up stays at 0, then down goes to 1, 2 and stays at 2, the last row.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}{ArrowDown}');
  await expect.poll(selectedName).toBe('чай');
  await userEvent.keyboard('{Enter}');
  // The third row shown is place 0 on the receipt: 2 - 2.
  expect(onClick.mock.calls).toEqual([[0]]);

  // The last row goes, and what comes next is marked instead.
  await rerender(body(rows.slice(1)));
  // The index drops from 2 to 1 with the new length.
  await expect.poll(selectedName).toBe('сыр');
  await rerender(body([...rows.slice(1), row('мёд')]));
  await expect.poll(selectedName).toBe('мёд');
  // Only one quantity differs, so the selection follows that row: place 0 of three is index 2 as
  // shown.
  await rerender(body([row('сыр', 2), row('хлеб'), row('мёд')]));
  await expect.poll(selectedName).toBe('сыр');
  await userEvent.keyboard('{Tab}');
  expect(receiptBody.selectedPosition).toBeUndefined();
});

test('on a long receipt the arrows scroll no further than to the marked row', async () => {
  const rows = Array.from({ length: 100 }, (_, index) => row(`товар ${index}`));
  await render(<div style={{ display: 'flex', height: 400 }}>{body(rows)}</div>);
  receiptBody.setFirstPositionSelected();
  await userEvent.keyboard('{ArrowDown}'.repeat(60));
  // Sixty steps down from place 99 end at 39.
  await expect.poll(selectedName).toBe('товар 39');
  // As long as the browser takes to scroll smoothly.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const bottom = (role: string) => document.querySelector(role)!.getBoundingClientRect().bottom;
  // The row was scrolled up just far enough to touch the lower edge of the list; precision 0
  // allows less than half a pixel.
  expect(bottom('[aria-selected=true]')).toBeCloseTo(bottom('[role=listbox]'), 0);
});

test.each([
  [true, true, 'prepayment-will-not-be-sent-Kaspi-terminal'],
  [true, false, 'prepayment-receipt-not-printing'],
  [false, true, 'receipt-body.prepayment-receipt-not-printed'],
])('a prepayment without a receipt: in Kazakhstan %s, with a terminal %s', (isCountryKz, isKaspiConnected, text) => {
  expect(getPrepaymentWarning({ isCountryKz, isKaspiConnected, isNoFiscalPrepayment: true })).toBe(text);
  expect(getPrepaymentWarning({ isCountryKz, isKaspiConnected, isNoFiscalPrepayment: false })).toBeUndefined();
});
