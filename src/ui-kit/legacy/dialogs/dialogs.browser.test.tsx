/*
 * Checks in a browser that the older windows share one stack with the kit's Dialog, that Lightbox
 * closes on an outside press only when allowed, and that ConfirmDialog gives each button the right
 * label and callback. Discount is a small host that holds the open state of two windows. The
 * language is set to Russian first, since the default button labels are compared with Russian
 * words.
 */
import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { checkModalElement } from '#shared/page/focus.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { Dialog as KitDialog } from '../../dialog/index.ts';
import { Input } from '../../input/index.ts';
import { modalEntries } from '../../modal/stack.ts';
import { ConfirmDialog, Lightbox, Modal } from './index.ts';

beforeAll(() => updateAppLanguage('ru'));

const press = (keys: string) => userEvent.keyboard(keys);
const dialog = (name: string) => page.getByRole('dialog', { name });

/**
 * The question is a sibling of Modal, not its child, so its place above the window comes from the
 * stack and not from nesting.
 */
function Discount() {
  const [open, setOpen] = useState(true);
  const [asked, setAsked] = useState(false);
  return (
    <>
      {open && (
        <Modal id="discount" title="Скидка" closeButton onClose={() => setOpen(false)}>
          <Input aria-label="sum" autoFocus />
          <button type="button" onClick={() => setAsked(true)}>
            Сбросить
          </button>
        </Modal>
      )}
      <KitDialog
        open={asked}
        title="Точно?"
        okText="Да"
        onOk={() => setAsked(false)}
        onCancel={() => setAsked(false)}
      />
    </>
  );
}

test('an older window stands on the one stack: Escape closes the question over it first', async () => {
  await render(<Discount />);
  await expect.element(page.getByRole('textbox', { name: 'sum' })).toHaveFocus();
  // 999 is the base z-index in OlderFrame, which the first window on the stack gets. The second
  // value turns false once no window is left, as the end of the test checks.
  expect([modalEntries()[0]?.zIndex, checkModalElement()]).toEqual([999, true]);
  const container = dialog('Скидка').element();
  // Focus starts on the input. Four Tabs run past the last stop of the window, so focus has to
  // wrap around inside it.
  for (let step = 0; step < 4; step++) {
    await press('{Tab}');
    expect(container.contains(document.activeElement)).toBe(true);
  }
  await page.getByRole('button', { name: 'Сбросить' }).click();
  await expect.element(dialog('Точно?')).toBeVisible();
  await press('{Escape}');
  // The first Escape takes the question alone and the window stays, hence 0 and 1.
  expect([dialog('Точно?').elements().length, dialog('Скидка').elements().length]).toEqual([0, 1]);
  await press('{Escape}');
  expect([dialog('Скидка').elements().length, checkModalElement()]).toEqual([0, false]);
});

test('a press beside a lightbox closes it only when it may', async () => {
  const onClose = vi.fn();
  const lightbox = (mayClose: boolean) => (
    <Lightbox id="card" title="Карта" closeByOutsideClick={mayClose} onClose={onClose} />
  );
  const { rerender } = await render(lightbox(false));
  await read();
  const pressOutside = () => {
    // The overlay is the parent of the window's element. The events go to the overlay itself, so
    // the window isn't their target.
    const overlay = document.getElementById('card')!.parentElement!;
    for (const type of ['mousedown', 'mouseup']) overlay.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  };
  pressOutside();
  expect(onClose).not.toHaveBeenCalled();
  await rerender(lightbox(true));
  pressOutside();
  // The same mock serves both renders, so exactly one call shows that only the second press
  // counted.
  expect(onClose).toHaveBeenCalledTimes(1);
});

test.each([
  [false, ['Отмена', 'Подтвердить']],
  [true, ['Подтвердить', 'Отмена']],
])('the two buttons of a question, the highlighted one cancels: %s', async (primaryIsCancel, labels) => {
  // Each callback pushes the label of its own button, so one list of labels checks both the order
  // of the buttons and what each of them runs.
  const calls: string[] = [];
  await render(
    <ConfirmDialog
      show
      message="Удалить чек?"
      primaryIsCancel={primaryIsCancel}
      submitCallback={() => calls.push('Подтвердить')}
      cancelCallback={() => calls.push('Отмена')}
    />,
  );
  const buttons = page.getByRole('button').elements() as HTMLElement[];
  expect(buttons.map((button) => button.textContent)).toEqual(labels);
  // `show` stays true whatever is called, so the second button is still there to press after the
  // first.
  for (const button of buttons) button.click();
  expect(calls).toEqual(labels);
});
