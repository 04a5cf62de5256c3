/*
 * Drives the whole editor in a real browser, with keyboard and clicks, and checks what the cashier
 * sees and what the callbacks receive. Each test builds a context, opens the editor with it and
 * then reads two logs shared by the module, one of saved positions and one of deletions and
 * closings. Texts are matched in Russian, so the language is set before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { product } from '#receipt/test-shop.fixture.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import { isReceiptEditorAcceptable, openReceiptEditor } from './index.ts';
import type { ReceiptEditorContext, ReceiptEditorPosition } from './session/plugin.ts';

const saved: string[] = [];
const events: string[] = [];

/**
 * Named facts go into the context and the rest override the settings. Unless changed, the position
 * is one piece at 20 with no discount and a discount limit of 50 per cent.
 */
function contextOf(
  change: Partial<ReceiptEditorContext['settings']> & { mode?: 'add' | 'edit'; stock?: number; discount?: Discount },
  item = product({ name: 'Чай', price: 20, uom: 'шт' }),
): ReceiptEditorContext {
  const { mode = 'add', stock, discount = ZeroDiscount, ...settings } = change;
  return {
    mode,
    operation: 'sale',
    product: item,
    position: { id: 'row', product: item, counter: { quantity: new Decimal(1) }, price: new Decimal(20), discount },
    stock: stock === undefined ? undefined : new Decimal(stock),
    settings: {
      allowDeleteReceiptPositions: true,
      allowCustomPrice: true,
      isOnlineReceipt: false,
      fastQuantityInput: true,
      controlShippingStock: true,
      maxDiscountPercent: 50,
      ...settings,
    },
  };
}

/**
 * A test that passes its own submit handler bypasses the log of saved positions.
 */
async function open(ctx: ReceiptEditorContext, onSubmitted?: (position: ReceiptEditorPosition) => Promise<void>) {
  const view = openReceiptEditor({
    ctx,
    onSubmitted:
      onSubmitted ??
      (({ counter, price, discount }) => {
        saved.push(`${counter.quantity.toFixed()} × ${price.toFixed()} − ${discount.value.toFixed()} ${discount.type}`);
      }),
    onDeleted: () => void events.push('deleted'),
    onClosed: () => events.push('closed'),
  });
  return render(
    <>
      {view}
      <AlertContainer />
    </>,
  );
}

// The logs are emptied in place because the callbacks hold on to these very arrays.
beforeEach(() => {
  updateAppLanguage('ru');
  saved.length = 0;
  events.length = 0;
});
/**
 * A locator searches anew at each use, so one constant can serve tests that each render their own
 * editor.
 */
const quantity = page.getByRole('textbox', { name: 'Количество' });

test('a quantity and Enter, held down, save one position', async () => {
  await open(contextOf({ stock: 10 }));
  await expect.element(quantity).toHaveFocus();
  // The typed 3 replaces the initial 1. Enter then repeats five times before it is released, and
  // just one save and one closing may come of it.
  await userEvent.keyboard('3{Enter>5/}');
  await expect.poll(() => events).toEqual(['closed']);
  expect(saved).toEqual(['3 × 20 − 0 ZERO']);
  expect(document.querySelector('[role=dialog]')).toBeNull();
});

test('who has scanned a pack counts packs', async () => {
  const ctx = contextOf({ stock: 80 });
  const pack = { quantity: new Decimal(24) };
  // The pack also serves as the counter, as both carry a quantity: 24 pieces, shown as 1 pack.
  await open({ ...ctx, pack, position: { ...ctx.position, counter: pack } });
  await expect.element(page.getByRole('textbox', { name: 'Количество упаковок по 24 шт' })).toHaveValue('1');
  // 4 packs would be 96 pieces with 80 in stock, so 3 is the most; 3 × 24 gives the 72 saved
  // below.
  await userEvent.keyboard('4');
  await expect.element(page.getByText('Не больше 3')).toBeVisible();
  await userEvent.keyboard('{Backspace}3{Enter}');
  await expect.poll(() => saved).toEqual(['72 × 20 − 0 ZERO']);
});

test('without a question nothing is shown, unless the position can not be saved', async () => {
  await open(contextOf({ fastQuantityInput: false, stock: 10 }));
  await expect.poll(() => saved.length).toBe(1);
  expect(document.querySelector('[role=dialog]')).toBeNull();

  // The stock of 0 makes the ceiling 0, so validation objects and the editor appears although no
  // input was asked for.
  await open(contextOf({ fastQuantityInput: false, stock: 0 }));
  await expect.element(page.getByText('Доступно не больше 0')).toBeVisible();
  // Closes this editor before the next one opens on the same page.
  await userEvent.keyboard('{Escape}');

  // The checks pass here and the save itself fails, which must also bring the editor into view,
  // with the error's own message. The count of saved positions stays at the 1 from the first
  // opening.
  await open(contextOf({ fastQuantityInput: false }), () => Promise.reject(new Error('ККТ занята')));
  await expect.element(page.getByText('ККТ занята')).toBeVisible();
  expect(saved.length).toBe(1);
});

test('a discount outlasts the retyping of the quantity, with one notice while it is lowered', async () => {
  // One piece at 20 can't bear a discount of 50, so it is lowered at once and a notice appears.
  await open(contextOf({ mode: 'edit', discount: { type: 'ABSOLUTE', value: new Decimal(50) } }));
  const notices = () => page.getByText(/уменьшена на/).elements().length;
  await expect.poll(notices).toBe(1);
  await userEvent.keyboard('{Backspace}');
  await expect.poll(notices).toBe(0);
  // Five pieces make 100, enough for the full 50 again: the discount asked for was kept, not the
  // lowered one, and 50 remains to pay.
  await userEvent.keyboard('5');
  await expect.element(page.getByRole('button', { name: 'Сохранить 50,00' })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => saved).toEqual(['5 × 20 − 50 ABSOLUTE']);
  expect(notices()).toBe(0);
});

test('a discount above the limit is refused; Ctrl+Delete takes the position away, Delete only a digit, if there is one', async () => {
  await open(contextOf({ mode: 'edit' }));
  await page.getByRole('textbox', { name: 'Скидка' }).click();
  // The field has no digit to remove yet, and the key must not fall through to deleting the
  // position. The empty event log checked further down covers this press too.
  await userEvent.keyboard('{Delete}');
  await page.getByRole('textbox', { name: 'Скидка' }).fill('60');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Скидка не может быть больше 50%')).toBeVisible();
  // One press more than the two digits typed, so the last meets an empty field and must leave the
  // position alone.
  await userEvent.keyboard('{Home}{Delete}{Delete}{Delete}');
  await expect.element(page.getByRole('textbox', { name: 'Скидка' })).toHaveValue('');
  expect(events).toEqual([]);
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect.poll(() => events).toEqual(['deleted', 'closed']);
  expect(saved).toEqual([]);
});

test('weighed, poured and marked goods are not for this editor', () => {
  const accepts = (item: ReturnType<typeof product>) => isReceiptEditorAcceptable(contextOf({}, item));
  expect(accepts(product())).toBe(true);
  // Each entry changes one fact of the default product accepted above, so each refusal has a
  // single cause.
  const others = [
    { packagingType: PackagingType.Weight },
    { packagingType: PackagingType.OnTap },
    { markType: 'MILK' as const },
    { isSerialTrackable: true },
    { partialDisposal: true },
  ];
  expect(others.map((facts) => accepts(product(facts)))).toEqual(others.map(() => false));
});
