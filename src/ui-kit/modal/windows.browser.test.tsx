/*
 * Drives windows in a real browser and reads the result back from the page. The small components
 * at the top hold the open and closed state a screen would hold, and each test renders one of them
 * or a window of its own, sends keys or presses, and checks what is shown, what was called and
 * where the focus is. Keys go to whatever has the focus at that moment, so the order of presses
 * and focus calls in a test is part of its meaning. State shared between windows shows through the
 * page itself and, in one test, through the entries of the modal stack.
 */
import { useEffect, useRef, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import {
  ActionMenu,
  AlertContainer,
  Button,
  Dialog,
  Input,
  Modal,
  type ModalOptions,
  Popover,
  ProgressModal,
  Select,
  showAlert,
} from '../index.ts';
import { Lightbox, ModalSubmitButton, Modal as OlderModal } from '../legacy/dialogs/index.ts';
import { IconButton } from '../legacy/primitives/index.ts';
import { modalEntries } from './stack.ts';

// Names such as 'Закрыть' and 'Действия' are looked up below but passed in by no test, so they
// depend on the language, which is set before anything renders.
updateAppLanguage('ru');
afterEach(() => vi.useRealTimers());

const press = (keys: string) => userEvent.keyboard(keys);
/**
 * A function, because the focused element changes with each key and has to be read at the moment
 * of the check.
 */
const focused = () => document.activeElement;
const dialog = (name: string) => page.getByRole('dialog', { name });

/**
 * Closes itself: the cross, Escape and the OK button all end in the same close, which drops the
 * own state first and then tells the caller. The props are spread before onClose, so the caller's
 * handler does not reach Modal directly and is called once per closing.
 */
function Window(props: { title: string; onClose?: () => void; options?: ModalOptions; children?: React.ReactNode }) {
  const [open, setOpen] = useState(true);
  const close = () => {
    setOpen(false);
    props.onClose?.();
  };
  return <Modal {...props} open={open} onClose={close} okText="ОК" onOk={close} />;
}

/**
 * Both answers only close the question; it reports nothing to its parent.
 */
function Question({ title }: { title: string }) {
  const [open, setOpen] = useState(true);
  return <Dialog open={open} title={title} okText="Да" onOk={() => setOpen(false)} onCancel={() => setOpen(false)} />;
}

/**
 * The disabled option stands between the two others, so a single ArrowDown from the first shows
 * whether the list passes over it.
 */
function Unit() {
  const [unit, setUnit] = useState('piece');
  return (
    <Select aria-label="Единица" value={unit} onChange={setUnit}>
      <Select.Option value="piece">Штука</Select.Option>
      <Select.Option value="litre" disabled>
        Литр
      </Select.Option>
      <Select.Option value="metre">Метр</Select.Option>
    </Select>
  );
}

/**
 * The question is mounted only after the button is pressed, later than the window and its list,
 * which puts it on top of both.
 */
function Overlaid() {
  const [asked, setAsked] = useState(false);
  return (
    <>
      <AlertContainer />
      <Window title="Расход">
        <Unit />
      </Window>
      <button type="button" id="ask" onClick={() => setAsked(true)}>
        ask
      </button>
      {asked && <Question title="Удалить?" />}
    </>
  );
}

/**
 * The field outside the window gives Tab a wrong place to go to, so a leaking focus would be
 * noticed.
 */
function Opener() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>Открыть</Button>
      <Input ariaLabel="outside" />
      <Modal open={open} title="Окно" okText="ОК" onClose={() => setOpen(false)} options={{ closable: true }}>
        <Input ariaLabel="inside" />
      </Modal>
    </>
  );
}

/**
 * The inner popover is content of the outer one, and each holds its own state. If the outer one
 * closes on a press in the inner one, the inner field goes with it.
 */
function Nested() {
  const [outer, setOuter] = useState(false);
  const [inner, setInner] = useState(false);
  return (
    <Popover open={outer} onOpenChange={setOuter} dataTestId="outer" anchorComponent={<Button>Внешний</Button>}>
      <Popover open={inner} onOpenChange={setInner} dataTestId="inner" anchorComponent={<Button>Внутренний</Button>}>
        <Input ariaLabel="inside" />
      </Popover>
    </Popover>
  );
}

/**
 * Once started, the progress window stays open: its onClose does nothing and no code sets the
 * state back. The count of onStart therefore shows every press that still reached the button.
 */
function Operation({ onStart }: { onStart: () => void }) {
  const [open, setOpen] = useState(false);
  const start = () => {
    onStart();
    setOpen(true);
  };
  return (
    <>
      <Button onClick={start}>Отправить</Button>
      <ProgressModal open={open} status="IN_PROGRESS" onClose={() => {}} />
    </>
  );
}

/**
 * Asks for the focus twice, in the close handler and again in the effect after the window is gone,
 * as a screen with its own idea of the next field does.
 */
function SearchAfterClose() {
  const [open, setOpen] = useState(false);
  const search = useRef<HTMLInputElement>(null);
  const close = () => {
    setOpen(false);
    search.current?.focus();
  };
  useEffect(() => {
    // Runs on mount as well, so the search field has the focus from the start and one Tab reaches
    // the button.
    if (!open) search.current?.focus();
  }, [open]);
  return (
    <>
      <Input ref={search} ariaLabel="search" />
      <Button onClick={() => setOpen(true)}>Открыть</Button>
      <Modal open={open} title="Окно" onClose={close} />
    </>
  );
}

/**
 * Enter replaces the focused field with plain text while the window stays open, so the element
 * that had the focus leaves the page.
 */
function FieldUntilEnter() {
  const [isEdited, setEdited] = useState(true);
  const [text, setText] = useState('');
  return (
    <Modal open title="Баллы" onClose={() => {}}>
      {isEdited ? (
        <input
          // biome-ignore lint/a11y/noAutofocus: as the fields of windows do
          autoFocus
          aria-label="Баллы"
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={({ key }) => key === 'Enter' && setEdited(false)}
        />
      ) : (
        text
      )}
    </Modal>
  );
}

/**
 * The button that opened the question is removed while the question is still open, so there is
 * nothing to give the focus back to when it closes. The callback of useLostFocus then names the
 * next control.
 */
function PaidBehindQuestion() {
  const [isAsked, setAsked] = useState(false);
  const [isPaid, setPaid] = useState(false);
  const next = useRef<HTMLButtonElement>(null);
  // The next button exists only after payment, hence the optional call; before that the callback
  // does nothing.
  useLostFocus(() => next.current?.focus());
  return (
    <>
      <div>
        <Button>Кассир</Button>
        {!isPaid && <Button onClick={() => setAsked(true)}>Оплатить</Button>}
      </div>
      {isPaid && <Button ref={next}>Следующий чек</Button>}
      <Modal open={isAsked} title="Вопрос" onClose={() => setAsked(false)}>
        <Button onClick={() => setPaid(true)}>Оплачено</Button>
      </Modal>
    </>
  );
}

test('Escape closes a dialog, the open list under it and the window one by one; the toast stays until no window has the key', async () => {
  await render(<Overlaid />);
  showAlert({ content: 'Нет связи' });
  await expect.element(page.getByText('Нет связи')).toBeVisible();

  const unit = page.getByRole('combobox', { name: 'Единица' });
  (unit.element() as HTMLElement).focus();
  await press('{ArrowDown}');
  await expect.element(page.getByRole('listbox')).toBeVisible();
  // A click called on the element sends no mousedown and needs no free way to the button, which
  // lies outside the window. The list therefore stays open under the question, as the next checks
  // require.
  document.getElementById('ask')!.click();
  await expect.element(dialog('Удалить?')).toBeVisible();

  // Counts elements in the page, whether visible or covered, and reads them anew on each call. A
  // toast that is hidden but still mounted counts as 1.
  const shown = () => ({
    dialog: dialog('Удалить?').elements().length,
    list: page.getByRole('listbox').elements().length,
    window: dialog('Расход').elements().length,
    toast: page.getByText('Нет связи').elements().length,
  });
  expect(shown()).toEqual({ dialog: 1, list: 1, window: 1, toast: 1 });
  // The toasts have moved beside the windows, and an older one leaves the question readable.
  await expect.element(page.getByText('Нет связи')).not.toBeVisible();
  expect(document.querySelector('[data-rht-toaster]')!.getBoundingClientRect().top).toBe(64);
  await press('{Escape}');
  expect(shown()).toEqual({ dialog: 0, list: 1, window: 1, toast: 1 });
  await expect.element(page.getByText('Нет связи')).toBeVisible();
  await press('{Escape}');
  expect(shown()).toEqual({ dialog: 0, list: 0, window: 1, toast: 1 });
  await press('{Escape}');
  expect(shown()).toEqual({ dialog: 0, list: 0, window: 0, toast: 1 });
  await press('{Escape}');
  // Only the fourth Escape finds no window and reaches the toast. The check polls, so the toast
  // may take a moment to leave.
  await expect.poll(shown).toEqual({ dialog: 0, list: 0, window: 0, toast: 0 });
});

const nothing = () => {};

test('the title, the cross and the main button have one place and one size in every window', async () => {
  // The same long title goes into all four windows, so a difference in place or size comes from
  // the window and not from the text.
  const title = 'Сколько стоит этот товар в магазине на Садовой улице, если покупатель возьмёт сразу две упаковки?';
  const cross = <IconButton icon="close" onClick={nothing} />;
  const windows = [
    <Modal
      key="modal"
      open
      title={title}
      okText="ОК"
      options={{ closable: true, actionButton: null, cancelButton: null }}
    />,
    <Dialog key="dialog" open title={title} okText="ОК" onOk={nothing} />,
    <OlderModal key="older" id="older" title={title} closeButton onClose={nothing}>
      <ModalSubmitButton id="submit" onClick={nothing}>
        ОК
      </ModalSubmitButton>
    </OlderModal>,
    <Lightbox key="lightbox" id="lightbox" title={title} closeButton={cross} textButton="ОК" onConfirm={nothing} />,
  ];
  const looks: unknown[] = [];
  // One window at a time: the lookups by role and name expect a single match, so each window is
  // unmounted before the next is rendered.
  for (const window of windows) {
    const { unmount } = await render(window);
    const frame = page.getByRole('dialog').element().getBoundingClientRect();
    const text = page.getByText(title).element();
    const [heading, close, main] = [
      text,
      page.getByRole('button', { name: 'Закрыть' }).element(),
      page.getByRole('button', { name: 'ОК' }).element(),
    ].map((element) => element.getBoundingClientRect());
    const { fontSize, textAlign } = getComputedStyle(text);
    // Distances are taken from the window's own edges, which lets windows of different height or
    // position be compared. For example, a frame ending at 700 and a cross ending at 684 give 16
    // wherever the frame stands.
    looks.push([
      [heading!.left - frame.left, heading!.top - frame.top, fontSize, textAlign === 'center'],
      [frame.right - close!.right, close!.top - frame.top],
      [main!.left - frame.left, frame.right - main!.right, frame.bottom - main!.bottom, main!.height],
    ]);
    await unmount();
  }
  // No fixed numbers are expected, only that each window measures the same as the first, so a
  // design change made in all four passes.
  expect(looks).toEqual(looks.map(() => looks[0]));
});

test('Tab never leaves the top window, and the focus comes back when it closes', async () => {
  await render(<Opener />);
  await press('{Tab}{Enter}');
  const container = dialog('Окно').element();
  // On opening, the focus goes to the window itself and not to its first control, so the first Tab
  // still has all of them ahead.
  expect(focused()).toBe(container);
  const visited = new Set<Element | null>();
  for (const key of ['{Tab}', '{Shift>}{Tab}{/Shift}']) {
    // Eight steps are more than the five stops, so the focus has to go round past the edge in each
    // direction.
    for (let step = 0; step < 8; step++) {
      await press(key);
      expect(container.contains(focused())).toBe(true);
      visited.add(focused());
    }
  }
  // Back, cross, field, cancel, OK.
  expect(visited.size).toBe(5);
  await press('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Открыть' })).toHaveFocus();
});

test('an operation that runs takes the focus from the button that started it', async () => {
  const start = vi.fn();
  await render(<Operation onStart={start} />);
  await press('{Tab}{Enter}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Each of these keys would start the operation again if the button still had the focus: Enter at
  // once, or Enter and space after a Tab.
  await press('{Enter}{Tab}{Enter} ');
  expect(start).toHaveBeenCalledTimes(1);
});

test('the focus stays where the screen puts it when a window closes', async () => {
  await render(<SearchAfterClose />);
  await press('{Tab}{Enter}');
  await expect.element(dialog('Окно')).toBeVisible();
  await press('{Escape}');
  // A fixed wait and not a poll: a poll would pass at the first good moment, while this also
  // catches a window that takes the focus back a little later.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(focused()?.getAttribute('aria-label')).toBe('search');
});

test('the window keeps the focus when its field goes: the next key is still meant for it', async () => {
  await render(<FieldUntilEnter />);
  // The window's title is the same word as the field's label, so both can match; the field is
  // inside the window and comes last.
  await page.getByLabelText('Баллы').last().fill('50');
  await press('{Enter}');
  // Either the window itself or anything in it will do, since closest starts at the focused
  // element.
  await expect.poll(() => document.activeElement?.closest('[role=dialog]')).toBeTruthy();
});

test('the focus goes where the page wants the next key when its control has gone behind the window', async () => {
  await render(<PaidBehindQuestion />);
  await page.getByRole('button', { name: 'Оплатить' }).click();
  await page.getByRole('button', { name: 'Оплачено' }).click();
  // By now the paid-for button is gone, so returning the focus to the opener is impossible and the
  // page's own choice has to take over.
  await press('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Следующий чек' })).toHaveFocus();
});

test('the unit is chosen by keyboard alone while the window around it stays open', async () => {
  const onKeyDown = vi.fn();
  await render(
    <Window
      title="Расход"
      options={{ containerProps: { onKeyDown: (event) => onKeyDown(event.key, event.defaultPrevented) } }}
    >
      <Unit />
    </Window>,
  );
  const unit = page.getByRole('combobox', { name: 'Единица' });
  (unit.element() as HTMLElement).focus();
  // Space opens the list, ArrowDown goes from the first option to the last, and Enter chooses it.
  await press(' {ArrowDown}{Enter}');
  // The disabled litre is passed over.
  await expect.element(unit).toHaveTextContent('Метр');
  expect(page.getByRole('listbox').elements()).toEqual([]);
  // The Enter that chose the option arrives marked as used. The next one, with the list closed,
  // arrives unmarked, and the window still stays open.
  expect(onKeyDown).toHaveBeenLastCalledWith('Enter', true);
  await press('{Enter}');
  expect(onKeyDown).toHaveBeenLastCalledWith('Enter', false);
  await expect.element(dialog('Расход')).toBeVisible();
});

test('an open list takes no place in its window', async () => {
  await render(
    <Dialog open title="Единица">
      <Unit />
    </Dialog>,
  );
  const height = () => dialog('Единица').element().getBoundingClientRect().height;
  const before = height();
  await page.getByRole('combobox').click();
  await expect.element(page.getByRole('listbox')).toBeVisible();
  // An open list laid out inside the window would make it taller; equal heights show that it
  // floats.
  expect(height()).toBe(before);
});

test('the stack gives each window its place and only the top one the key', async () => {
  const onClose = vi.fn();
  // Keyed by title, so a window that remains in the list keeps its state and its place in the
  // stack when others come and go.
  const screen = (windows: string[], locked = false) => (
    <>
      {windows.map((title) => (
        <Window key={title} title={title} onClose={() => onClose(title)} options={{ closable: !locked }} />
      ))}
    </>
  );
  const zIndices = () => modalEntries().map((entry) => entry.zIndex);
  const { rerender } = await render(screen(['A', 'B', 'C']));
  expect(zIndices()).toEqual([9999, 10000, 10001]);
  expect((dialog('C').element().parentElement as HTMLElement).style.zIndex).toBe('10001');
  await rerender(screen(['A', 'C']));
  await rerender(screen(['A', 'C', 'D']));
  // C keeps 10001 after B has gone, and D gets one more than the highest. Counting windows instead
  // would give D 9999 + 2 = 10001, the same as C.
  expect(zIndices()).toEqual([9999, 10001, 10002]);

  await rerender(screen(['A', 'C', 'D'], true));
  await press('{Escape}');
  expect(onClose).not.toHaveBeenCalled();
  await rerender(screen(['A', 'C', 'D']));
  // D closes through its own state although the list still names it, so the second Escape finds C
  // on top. A remains open.
  await press('{Escape}{Escape}');
  expect(onClose.mock.calls).toEqual([['D'], ['C']]);
});

test('a press beside the window closes it only when it starts and ends there', async () => {
  const onClose = vi.fn();
  await render(
    <Window title="Окно" onClose={onClose} options={{ overlayClosable: true }}>
      Текст
    </Window>,
  );
  await read();
  const container = dialog('Окно').element();
  const overlay = container.parentElement as HTMLElement;
  // Sent by hand, so that a press can start on one element and end on another. The events must
  // bubble to reach handlers placed higher up.
  const mouse = (type: string, target: Element, button = 0) =>
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, button }));
  // Three presses that must not close: out of the window, into it, and one beside it with the
  // right button.
  mouse('mousedown', container);
  mouse('mouseup', overlay);
  mouse('mousedown', overlay);
  mouse('mouseup', container);
  mouse('mousedown', overlay, 2);
  mouse('mouseup', overlay, 2);
  expect(onClose).not.toHaveBeenCalled();
  mouse('mousedown', overlay);
  mouse('mouseup', overlay);
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a menu in a window: by keyboard, one action, and Escape closes the menu only', async () => {
  const add = vi.fn();
  await render(
    <Window title="Чек">
      <ActionMenu
        dataTestId="menu"
        items={[
          { label: 'Добавить', action: add },
          { label: 'Вернуть', action: () => {}, disabled: true },
          { label: 'QR-код', action: () => {} },
        ]}
      />
    </Window>,
  );
  const anchor = page.getByRole('button', { name: 'Действия' });
  const item = (name: string) => page.getByRole('menuitem', { name });
  (anchor.element() as HTMLElement).focus();
  await read();
  await press('{Enter}');
  await expect.element(item('Добавить')).toHaveFocus();
  // From the first item ArrowUp goes round to the last, and ArrowDown comes back round to the
  // first.
  await press('{ArrowUp}');
  await expect.element(item('QR-код')).toHaveFocus();
  await press('{ArrowDown}');
  await expect.element(item('Добавить')).toHaveFocus();
  // A typed letter goes to the item whose label begins with it, whatever its case.
  await press('q');
  await expect.element(item('QR-код')).toHaveFocus();
  await press('{Escape}');
  expect(page.getByRole('menu').elements()).toEqual([]);
  await expect.element(dialog('Чек')).toBeVisible();

  (anchor.element() as HTMLElement).focus();
  await press('{Enter}');
  await expect.element(item('Добавить')).toHaveFocus();
  await press('{Enter}');
  expect(add).toHaveBeenCalledTimes(1);
  expect(page.getByRole('menu').elements()).toEqual([]);
  // After an action the focus is not put back on the anchor, where a further Enter would open the
  // menu again.
  await expect.element(anchor).not.toHaveFocus();
});

test('a popover stands in the window of its anchor; a press in a nested one keeps the outer one', async () => {
  await render(
    <Window title="Окно">
      <Nested />
    </Window>,
  );
  await page.getByRole('button', { name: 'Внешний' }).click();
  await page.getByRole('button', { name: 'Внутренний' }).click();
  await page.getByRole('textbox', { name: 'inside' }).click();
  await expect.element(page.getByRole('textbox', { name: 'inside' })).toHaveFocus();
  const outer = page.getByTestId('outer').element();
  expect(dialog('Окно').element().contains(outer)).toBe(true);
  // The popover carries the same focus lock mark as its window, so the lock counts the two as one
  // area and lets the focus into the popover's field.
  expect(outer.getAttribute('data-focus-lock')).toBe(
    dialog('Окно').element().closest('[data-focus-lock]')!.getAttribute('data-focus-lock'),
  );
  // The heading is in the window but outside both popovers, so this press does close the outer
  // one.
  await page.getByRole('heading', { name: 'Окно' }).click();
  expect(page.getByTestId('outer').query()).toBeNull();
});
