import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DiscountSelectModal } from './DiscountSelectModal.tsx';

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
  await userEvent.keyboard('10');
  const due = page.getByTestId('price-with-discount');
  await expect.element(due).toHaveTextContent('90,00');
  // A product is scanned under the open dialog, and then one that bears no discount.
  await rerender(dialog(30_000, 50));
  await expect.element(due).toHaveTextContent('270,00');
  await rerender(dialog(30_000, 5.25));
  await expect.element(page.getByTestId('discount-error')).toHaveTextContent('5,25%: в чеке есть товары без');
  await rerender(dialog(30_000, 50));
  await userEvent.keyboard('{Enter}');
  expect(onSelectDiscount.mock.calls).toEqual([[10, 'PERCENT']]);
});
