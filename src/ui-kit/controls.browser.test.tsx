/*
 * Runs the controls in a browser, with its own focus, layout and key presses, and checks what
 * comes out: classes, sizes, the focused element and the calls that reach the handlers. The
 * language is set once for all tests, because buttons are looked up by their Russian names. Small
 * wrappers with state play the parent of a controlled field. Only the toast test replaces the
 * clock.
 */
import { useState } from 'react';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { Held } from './gallery/Held.tsx';
import { Icons } from './icons/Icons.tsx';
import { containerObservers, observeImage } from './image/observe-image.ts';
import {
  AlertContainer,
  Box,
  Button,
  Flex,
  Icon,
  Image,
  Input,
  ipMask,
  PROGRESS_MODAL_STATUS,
  ProgressModal,
  Select,
  Switch,
  showAlert,
  TextArea,
  useMaskedInput,
} from './index.ts';

beforeAll(() => updateAppLanguage('ru'));
// Runs after a failed test too, so a replaced clock doesn't reach the next one.
afterEach(() => vi.useRealTimers());

const press = (keys: string) => userEvent.keyboard(keys);
/**
 * The textbox role covers text areas as well as inputs.
 */
const field = (name: string) => page.getByRole('textbox', { name }).element() as HTMLInputElement;
const classesOf = (id: string) => [...document.getElementById(id)!.classList];

/**
 * Holds the text as a parent would, so the mask works on a controlled value, and reports each
 * change before storing it.
 */
function Address({ onChange, onBlur }: { onChange: (address: string) => void; onBlur: () => void }) {
  const [address, setAddress] = useState('10.0');
  const ref = useMaskedInput(ipMask);
  const change = (text: string) => {
    onChange(text);
    setAddress(text);
  };
  return <Input ref={ref} ariaLabel="address" value={address} onChange={change} onBlur={onBlur} hasClear />;
}

/**
 * Without control the value stays undefined and the input keeps its text itself; the state is then
 * set but not shown.
 */
function Name({ label, controlled }: { label: string; controlled: boolean }) {
  const [name, setName] = useState('');
  return <Input ariaLabel={label} required value={controlled ? name : undefined} onChange={setName} />;
}

test('layout properties become classes and styles, the rest reaches the element', async () => {
  const onClick = vi.fn();
  await render(
    <>
      <Box id="box" mt={8} style={{ marginTop: 1 }} width={10} onClick={onClick} />
      <Flex id="flex" direction="column" gap={12} alignItems="center" />
    </>,
  );
  const box = document.getElementById('box')!;
  expect(classesOf('box')).toContain('mt-8');
  // The margin is given twice: the class mt-8 is there, yet the inline 1px stands beside it
  // untouched, and mt itself is no attribute.
  expect([box.style.marginTop, box.style.width, box.hasAttribute('mt')]).toEqual(['1px', '10px', false]);
  box.click();
  expect(onClick).toHaveBeenCalledTimes(1);
  expect(classesOf('flex')).toEqual(expect.arrayContaining(['direction-column', 'gap-12', 'alignItems-center']));
  // A class name alone would not show that the stylesheet has a rule for it.
  const { flexDirection, gap } = getComputedStyle(document.getElementById('flex')!);
  expect([flexDirection, gap]).toEqual(['column', '12px']);
});

test.each([
  ['an icon', <Icon key="icon" data={Icons.Check} />, true],
  ['an icon beside an absent caption', [<Icon key="icon" data={Icons.Check} />, null, false], true],
  ['an icon with a caption', [<Icon key="icon" data={Icons.Check} />, 'Готово'], false],
  ['a text', 'Готово', false],
])('a button with %s', async (_name, children, isOnlyIcon) => {
  await render(<Button id="button">{children}</Button>);
  // Looked up by a part of the name, as CSS modules may add to it.
  expect(classesOf('button').some((name) => name.includes('onlyIcon'))).toBe(isOnlyIcon);
});

test('clearing a field reports one empty text, keeps the focus and the mask', async () => {
  const onChange = vi.fn();
  const onBlur = vi.fn();
  await render(<Address onChange={onChange} onBlur={onBlur} />);
  const clear = page.getByRole('button', { name: 'Очистить' });
  field('address').focus();
  await clear.click();
  // One call with an empty text and no blur: pressing the cross doesn't count as leaving the
  // field.
  expect([onChange.mock.calls, onBlur.mock.calls]).toEqual([[['']], []]);
  expect(document.activeElement).toBe(field('address'));
  // An empty field has nothing to clear, so the cross is gone.
  expect(clear.elements()).toEqual([]);
  // The x has to drop out and a dot to appear after 192, which shows that the mask has outlived
  // the clearing.
  await press('19216x8');
  expect(field('address').value).toBe('192.168');
  expect(onChange).toHaveBeenLastCalledWith('192.168');
});

test('a required field is wrong only after it was typed in, erased and left', async () => {
  await render(
    <>
      <Name label="controlled" controlled />
      <Name label="free" controlled={false} />
    </>,
  );
  // Both must behave alike, though only the first gets its value from the parent.
  for (const name of ['controlled', 'free']) {
    field(name).focus();
    // Left empty but never typed in: not wrong yet.
    await press('{Tab}');
    expect(field(name).classList.contains('error')).toBe(false);
    field(name).focus();
    // The same empty text, but now after typing and erasing.
    await press('a{Backspace}{Tab}');
    expect(field(name).classList.contains('error')).toBe(true);
  }
});

test('the best match of a searched list is taken by Enter; its cross leaves the focus where it is', async () => {
  await render(
    <Held<string | undefined> start="laser">
      {(printer, choose) => (
        <Select aria-label="printer" value={printer} onChange={choose} showSearch allowClear>
          <Select.Option value="jet">Office Jet</Select.Option>
          <Select.Option value="laser">Laser 1020</Select.Option>
          <Select.Option value="label">Label 58</Select.Option>
        </Select>
      )}
    </Held>,
  );
  const printer = page.getByRole('combobox', { name: 'printer' });
  (printer.element() as HTMLElement).focus();
  // Space opens the list; what is typed next goes to the search.
  await press(' ');
  await press('la');
  // Two options fit "la", Laser 1020 and Label 58, and one step down has to end on the second.
  await press('{ArrowDown}{Enter}');
  await expect.element(printer).toHaveTextContent('Label 58');
  await press(' ');
  // Only Office Jet fits, so the step down has nowhere else to go.
  await press('jet{ArrowDown}{Enter}');
  await expect.element(printer).toHaveTextContent('Office Jet');
  await page.getByRole('button', { name: 'Очистить' }).click();
  await expect.element(printer).toHaveTextContent('');
  await expect.element(printer).toHaveFocus();
});

test('a text area grows with its text up to 180 pixels', async () => {
  await render(<TextArea ariaLabel="comment" />);
  const area = field('comment');
  // Every repeat ends in a line break, so heightOf(4) fills in five lines, the last of them empty.
  const heightOf = async (lines: number) => {
    await userEvent.fill(area, 'строка\n'.repeat(lines));
    return area.offsetHeight;
  };
  // Two lines still fit the smallest height.
  expect(await heightOf(1)).toBe(80);
  const five = await heightOf(4);
  expect(five).toBeGreaterThan(80);
  expect(five).toBeLessThan(180);
  expect(await heightOf(20)).toBe(180);
  // The text is taller than the area, which has stopped growing, so the rest is reached by
  // scrolling.
  expect(area.scrollHeight).toBeGreaterThan(180);
});

test('a held key turns a switch once', async () => {
  const onChange = vi.fn();
  await render(<Switch onChange={onChange}>Печатать</Switch>);
  await userEvent.tab();
  // Four key-downs of the space and a single release, as a keyboard repeats a held key.
  await press('{ >4/}');
  // A switch that turned on each repeat would have made four calls.
  expect(onChange.mock.calls).toEqual([[true]]);
});

test('a button has the focus back after its work, unless somebody else has taken it', async () => {
  const show = (loading: boolean) => (
    <>
      <Button loading={loading}>Найти</Button>
      <Input ariaLabel="other" />
    </>
  );
  const { rerender } = await render(show(false));
  const button = page.getByRole('button', { name: 'Найти' });
  (button.element() as HTMLElement).focus();
  // The second round starts from the focus that the first has given back.
  for (const isTaken of [false, true]) {
    await rerender(show(true));
    // Waits, since the browser may take the focus off a disabled button a little later.
    await expect.element(button).not.toHaveFocus();
    if (isTaken) field('other').focus();
    await rerender(show(false));
    expect(document.activeElement).toBe(isTaken ? field('other') : button.element());
  }
});

test('three toasts at most; a countdown, the handle and Escape close theirs', async () => {
  await render(<AlertContainer />);
  // Animation frames are not in the list and stay real: the waits below rely on them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const pass = async (milliseconds: number) => {
    // Goes in steps of at most 100, so that what one timer has changed is drawn, and its effects
    // have run, before later timers fire.
    for (let left = milliseconds; left > 0; left -= 100) {
      // React draws between two frames of the real clock.
      await new Promise(requestAnimationFrame);
      await vi.advanceTimersByTimeAsync(Math.min(left, 100));
    }
    await new Promise(requestAnimationFrame);
  };
  // The digits of the toasts in page order, newest first: "432" means that the first has gone.
  const shown = async () => {
    // Longer than the 400 of ALERT_REMOVE_DELAY, so a dismissed toast has left the page by then.
    await pass(500);
    return page
      .getByText(/^toast \d$/)
      .elements()
      .map((element) => element.textContent?.slice(-1))
      .join('');
  };
  const onCountdownExpired = vi.fn();
  showAlert({ content: 'toast 1' });
  showAlert({ content: 'toast 2' });
  const third = showAlert({ content: 'toast 3' });
  showAlert({ content: 'toast 4', duration: 2500, attachCountdown: true, onCountdownExpired });
  // The fourth toast makes a crowd, and the oldest goes although it has no duration.
  expect(await shown()).toBe('432');
  // With the 500 spent in shown this is 2800 after the start, and the next step makes it 3100: the
  // countdown has to run out between the two.
  await pass(2300);
  expect(onCountdownExpired).not.toHaveBeenCalled();
  await pass(300);
  expect(onCountdownExpired).toHaveBeenCalledTimes(1);
  expect(await shown()).toBe('32');

  // dispatchEvent returns false once a listener has cancelled the event: false means that a toast
  // took the key, true that it is left to the page.
  const isEscapeLeft = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  // Toast 2 is the oldest now and stays until closed, so Escape belongs to it.
  expect(isEscapeLeft()).toBe(false);
  expect(await shown()).toBe('3');
  const closed = vi.fn();
  void third.close().then(closed);
  // The promise must resolve at 400 and not a millisecond earlier.
  await vi.advanceTimersByTimeAsync(399);
  expect(closed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(closed).toHaveBeenCalledTimes(1);
  expect(await shown()).toBe('');

  const closedInTime = showAlert({ content: 'toast 5', duration: 1000, attachCountdown: true, onCountdownExpired });
  // Closed at 800 of 1000. At 1100 the count is still the 1 left by toast 4, so a toast closed
  // early doesn't report its countdown as expired.
  await pass(800);
  void closedInTime.close();
  await pass(300);
  expect(onCountdownExpired).toHaveBeenCalledTimes(1);

  // The pointer may lie there for hours.
  document.querySelector('[data-rht-toaster]')!.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  showAlert({ content: 'toast 6', duration: 1000 });
  expect(await shown()).toBe('6');
  // Together with the 500 in shown this is 1100, past the 1000 of the toast, although the pointer
  // lies over it.
  await pass(600);
  expect(await shown()).toBe('');

  // It would have gone by itself: the page gets the key.
  showAlert({ content: 'toast 7', duration: 5000 });
  expect(await shown()).toBe('7');
  expect(isEscapeLeft()).toBe(true);
  // At most 1000 of its 5000 have passed, so it was Escape that closed it and not its timer.
  expect(await shown()).toBe('');
});

// One row for each status: whether the window has a cross, and how many calls of onClose one
// Escape brings.
test.each([
  ['IN_PROGRESS', { close: 0, closedByEscape: 0, sign: 'Загрузка' }],
  ['SUCCESS', { close: 0, closedByEscape: 1 }],
  ['ERROR', { close: 1, closedByEscape: 1 }],
] as const)('the window of a long operation, %s', async (status, expected) => {
  const onClose = vi.fn();
  const action = { label: 'Закрыть окно', onClick: () => {} };
  await render(
    <ProgressModal
      open
      status={PROGRESS_MODAL_STATUS[status]}
      contentText="Текст"
      onClose={onClose}
      primaryAction={status === 'SUCCESS' ? action : undefined}
    />,
  );
  const buttons = page.getByRole('button').elements();
  const close = page.getByTestId('modal-close').elements().length;
  // Apart from the cross, the only button is the action, given here for SUCCESS alone.
  expect(buttons.length).toBe(close + (status === 'SUCCESS' ? 1 : 0));
  if (status === 'SUCCESS') expect(document.activeElement).toBe(buttons[0]);
  // The parent of the dialog is what a press outside the window hits.
  const overlay = page.getByRole('dialog').element().parentElement!;
  for (const type of ['mousedown', 'mouseup']) overlay.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  // A press outside is held to the same count as Escape.
  expect(onClose).toHaveBeenCalledTimes(expected.closedByEscape);
  await press('{Escape}');
  // Both ways are counted together, so half is the share of one: 2 / 2 = 1 where the window may be
  // closed, 0 / 2 = 0 while the work goes on.
  expect({ close, closedByEscape: onClose.mock.calls.length / 2 }).toEqual({
    close: expected.close,
    closedByEscape: expected.closedByEscape,
  });
});

test('pictures that watch alike share one observer, fire once and leave nothing behind', async () => {
  const list = document.createElement('div');
  list.style.cssText = 'height:100px;overflow:auto';
  // Five rows of 90 in a frame of 100: at the top the first is in view and 10 pixels of the
  // second.
  list.innerHTML = '<i style="display:block;height:90px"></i>'.repeat(5);
  document.body.append(list);
  const pictures = [...list.children];
  const seen: number[] = [];
  const stops = pictures.map((picture, index) =>
    observeImage(picture, () => seen.push(index), { root: list, thresholdKey: '0,0.5' }),
  );
  // One number for each observer of the list, telling how many pictures still wait on it.
  const pools = () => [...(containerObservers.get(list)?.values() ?? [])].map((pool) => pool.callbacks.size);
  expect(pools()).toEqual([5]);
  await expect.poll(() => seen).toEqual([0, 1]);
  // A picture that has been seen leaves the pool by itself: 5 - 2 = 3.
  expect(pools()).toEqual([3]);
  // Already seen, so stopping it must do no harm.
  stops[0]?.();
  // Goes no further than 450 - 100 = 350, where the end of the fourth row and the whole fifth are
  // in view; the third, from 180 to 270, is jumped over.
  list.scrollTop = 1000;
  await expect.poll(() => seen).toEqual([0, 1, 3, 4]);
  stops[2]?.();
  // A second stop has to be harmless, also after the pool has gone.
  stops[2]?.();
  expect(containerObservers.has(list)).toBe(false);
  list.remove();
});

test('a lazy picture loads when it comes into view; a failed one shows the fallback; no address is left behind', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const data = new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'], { type: 'image/svg+xml' });
  // Three outcomes: "lost" fails to load, "broken" loads but is no picture, and the others get a
  // small drawing.
  const loadImage = vi.fn(async (src: string) => {
    if (src === 'lost') throw new Error('no such picture');
    return src === 'broken' ? new Blob(['?']) : data;
  });
  const picture = (src: string) => (
    <Image key={src} alt={src} src={src} lazy width={60} height={60} loadImage={loadImage} fallbackSrc="data:," />
  );
  await render(
    <>
      {['good', 'lost', 'broken'].map(picture)}
      <div style={{ height: 5000 }} />
      {picture('far')}
    </>,
  );
  // The first five characters tell a loaded picture, "blob:", from the fallback, "data:", and from
  // one not begun, which is empty.
  const shown = (name: string) => (page.getByAltText(name).element() as HTMLImageElement).src.slice(0, 5);
  await expect.poll(() => ['good', 'lost', 'broken', 'far'].map(shown)).toEqual(['blob:', 'data:', 'data:', '']);
  // Only "good" and "broken" have been given a blob so far, so there are two addresses to release.
  await expect.poll(() => revoke.mock.calls.length).toBe(2);
  // The block of 5000 pixels keeps "far" out of view, and nothing has been asked for it.
  expect(loadImage.mock.calls.map(([src]) => src)).toEqual(['good', 'lost', 'broken']);
  page.getByAltText('far').element().scrollIntoView();
  await expect.poll(() => shown('far')).toBe('blob:');
});
