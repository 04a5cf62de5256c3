/*
 * Tests the dialog together with its real model by typing into the field that has the focus from
 * the start, then checks the price shown and what onSelectDiscount gets. Sums are in kopecks, so
 * 10 000 reads as 100,00.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DiscountSelectModal } from './DiscountSelectModal.tsx';

it('makes no discount of a percent that was refused, also not after a change of its kind', async () => {
  const onSelectDiscount = vi.fn();
  await render(
    <DiscountSelectModal
      requiredSum={10_000}
      subAmount={10_000}
      maxDiscount={100}
      initialDiscount={{ type: 'PERCENT', value: 0 }}
      onClose={() => {}}
      onClearDiscount={() => {}}
      onSelectDiscount={onSelectDiscount}
    />,
  );
  // 150 is over the limit of 100. After the change of kind it must not live on as an amount: the
  // full price stays, and Enter gives 0.
  await userEvent.keyboard('150');
  await page.getByText('Сумма', { exact: true }).click();
  await expect.element(page.getByTestId('price-with-discount')).toHaveTextContent('100,00');
  await userEvent.keyboard('{Enter}');
  expect(onSelectDiscount.mock.calls).toEqual([[0, 'AMOUNT']]);
});

it('takes the typed percent in place of the old one, and reckons it of what the receipt holds by now', async () => {
  const onSelectDiscount = vi.fn();
  const dialog = (sum: number, maxDiscount: number) => (
    <DiscountSelectModal
      requiredSum={sum}
      subAmount={sum}
      maxDiscount={maxDiscount}
      isLimitedByGoods={maxDiscount < 50}
      initialDiscount={{ type: 'PERCENT', value: 3 }}
      onClose={() => {}}
      onClearDiscount={() => {}}
      onSelectDiscount={onSelectDiscount}
    />
  );
  const { rerender } = await render(dialog(10_000, 50));
  // The 10 replaces the initial 3: ten percent of 10 000 is 1 000, which leaves 9 000.
  await userEvent.keyboard('10');
  const due = page.getByTestId('price-with-discount');
  await expect.element(due).toHaveTextContent('90,00');
  // A product is scanned under the open dialog, and then one that bears no discount.
  await rerender(dialog(30_000, 50));
  // The same 10 percent of the new sum: 30 000 less 3 000 is 27 000.
  await expect.element(due).toHaveTextContent('270,00');
  // Now 10 is over the limit and the error shows, but the typed value is kept: with the limit back
  // at 50 it is valid again and Enter gives it.
  await rerender(dialog(30_000, 5.25));
  await expect.element(page.getByTestId('discount-error')).toHaveTextContent('5,25%: в чеке есть товары без');
  await rerender(dialog(30_000, 50));
  await userEvent.keyboard('{Enter}');
  expect(onSelectDiscount.mock.calls).toEqual([[10, 'PERCENT']]);
});
