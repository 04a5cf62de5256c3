/*
 * Presses keys in a real browser and checks which of them become codes and which reach the page.
 * Keys go through `press` with a time of their own for each, so that pace alone can tell a scanner
 * from a hand. Codes that `receiveScans` hands over land in `scanned`, clicks of the button in
 * `pressed`, and typed text in the field. A test therefore compares both sides: what was taken as
 * a code and what was left alone.
 */
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { pressAfter, typeIntoNextWindow } from './keys-ahead.ts';
import { ENTER, type Key, type KeyEvent, LINE_FEED, pressKeys, scannerKeys, TAB } from './scanner.fixture.ts';
import { receiveScans } from './scanner.ts';

const press = (keys: readonly Key[], pace?: number) => pressKeys(commands.pressKeys, keys, pace);

/**
 * Capitals and the plus need Shift, and the control character is pressed as F8, so this code also
 * shows that keys without a letter come out right.
 */
const MARK = '0104600000000015215aBcD+1\u001d93Xyz9';
let scanned: string[];
let pressed: string[];

/**
 * The field starts with 7, so a leaked or overwritten character shows in its value; a leaked Enter
 * shows in `pressed`.
 */
function Screen() {
  const [text, setText] = useState('7');
  return (
    <>
      <input aria-label="quantity" value={text} onChange={(event) => setText(event.target.value)} />
      <button type="button" onClick={() => pressed.push('button')}>
        pay
      </button>
    </>
  );
}

// Vitest calls the returned `stop` after each test. It takes the receiver off the module's list,
// which would otherwise grow from test to test.
beforeEach(async () => {
  scanned = [];
  pressed = [];
  const stop = receiveScans((code) => scanned.push(code));
  await render(<Screen />);
  return stop;
});

const field = () => page.getByRole('textbox', { name: 'quantity' }).element() as HTMLInputElement;

// With the 7 selected, even one leaked key would replace it; with the button focused, a leaked
// Enter would click it.
test.each([
  ['in a field', () => field().select()],
  ['on a button', () => (page.getByRole('button').element() as HTMLElement).focus()],
  ['nowhere', () => (document.activeElement as HTMLElement).blur()],
])('with the focus %s a scan is a scan and touches nothing', async (_, focus) => {
  focus();
  await press(scannerKeys('4600439930155'));
  // Both codes go out in one batch. The Ctrl+J after the first and the second Enter after the
  // other must neither make a code of their own nor slip into the next one.
  await press([
    ...scannerKeys(MARK, { isRussian: true, end: [ENTER, LINE_FEED] }),
    ...scannerKeys('46004399', { end: [ENTER, ENTER] }),
  ]);
  expect(scanned).toEqual(['4600439930155', MARK, '46004399']);
  expect([field().value, pressed]).toEqual(['7', []]);
});

test('a slow scanner, and one that ends with Tab, are scanners too', async () => {
  field().focus();
  await press(scannerKeys('46004399', { end: [TAB] }), 50);
  // The è in front is dropped from the code, and the Tab that follows Enter is swallowed too, so
  // the focus stays. A Tab by hand right after still moves it.
  await press(scannerKeys(`è${MARK}`, { end: [ENTER, TAB] }));
  expect([scanned, field().value, document.activeElement]).toEqual([['46004399', MARK], '7', field()]);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(page.getByRole('button').element());
});

test('a long code is a scan also where its keys come as slowly as a hand’s, and leaves the field as it was', async () => {
  field().focus();
  await userEvent.keyboard('{End},5');
  await new Promise((resolve) => setTimeout(resolve, 150));
  await press(scannerKeys('4600439930155'), 80);
  // The first pause stands before the second key. After 23 pauses of 60 to 80 ms the rest of the
  // code comes at 90 ms; pauses beyond the Enter go unused.
  await press(paced(MARK, 70, 80, 80, ...Array(20).fill(60), ...Array(20).fill(90)));
  expect([scanned, field().value]).toEqual([['4600439930155', MARK], '7,5']);
});

test.each([
  ['a code whose keys came too late', '46004399'],
  ['a sum whose field has gone', '200'],
])('the Enter of %s presses no button, and the next one does', async (_, typed) => {
  (page.getByRole('button').element() as HTMLElement).focus();
  // At 90 ms the eight digits are no scan, though at 50 ms they are. Their Enter is still kept
  // from the focused button, and just that one: the next Enter clicks.
  await press(scannerKeys(typed), 90);
  expect([scanned, pressed]).toEqual([[], []]);
  await userEvent.keyboard('{Enter}');
  expect(pressed).toEqual(['button']);
});

test('a key that went astray takes nothing from the Enter of somebody who has looked at the screen since', async () => {
  (page.getByRole('button').element() as HTMLElement).focus();
  await userEvent.keyboard('5');
  // After two seconds the stray 5 no longer counts, so the Enter is taken as meant for the button.
  await new Promise((resolve) => setTimeout(resolve, 2000));
  await userEvent.keyboard('{Enter}');
  expect(pressed).toEqual(['button']);
});

test('keys may come late, on a busy machine', async () => {
  field().focus();
  field().setSelectionRange(0, 0);
  // Sends each event alone and waits 40 ms after it, so keys arrive far apart while their
  // timestamps stay 5 ms apart. The code is recognised only if the time in the event counts, not
  // the time of arrival.
  const late = async (events: KeyEvent[]) => {
    for (const event of events) {
      await commands.pressKeys([event]);
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
  };
  await pressKeys(late, scannerKeys('4600439930155'));
  expect([scanned, field().value, field().selectionEnd]).toEqual([['4600439930155'], '7', 0]);
});

test('a scanner may hang within a code, and before its Enter', async () => {
  (page.getByRole('button').element() as HTMLElement).focus();
  // Puts 200 ms before the keys at the given indexes. In the 13-digit code, 7 is the eighth digit
  // and 13 is the Enter; in 00225, 5 is the Enter.
  const late = (code: string, ...places: number[]) =>
    scannerKeys(code).map((key, index) => (places.includes(index) ? { ...key, pause: 200 } : key));
  await press(late('4600439930155', 7, 13), 45);
  await press(late('00225', 5), 8);
  expect([scanned, pressed]).toEqual([['4600439930155', '00225'], []]);
});

test('a short code of the shop’s own labels is a scan by its pace alone', async () => {
  field().focus();
  // Two codes without a gap: the Enter between them must part 00225 from 105.
  await press([...scannerKeys('00225'), ...scannerKeys('105')], 4);
  await press(scannerKeys('00018'), 20);
  expect([scanned, field().value]).toEqual([['00225', '105', '00018'], '7']);
});

/** Each key comes so many milliseconds after the one before; the last one is Enter. */
const paced = (code: string, ...pauses: number[]) =>
  scannerKeys(code).map((key, index) => ({ ...key, pause: pauses[index - 1] }));

// Speed alone doesn't decide here: 5000 with 40, 31 and 40 ms between its digits is a scan, while
// the next test's 5000 with 30, 18 and 18 ms is typed.
test('a card’s four digits are a scan also when a slow scanner sends them, and its Enter late', async () => {
  field().focus();
  await press(paced('1003', 20, 40, 27, 40));
  await press(paced('5000', 40, 31, 40, 38));
  await press(paced('5001', 30, 22, 33, 200));
  expect([scanned, field().value]).toEqual([['1003', '5000', '5001'], '7']);
});

// A keypad's key for two or three noughts presses them at once.
test.each([
  ['00225', [60, 60, 60, 60, 60]],
  ['12000', [50, 50, 1, 1, 30]],
  ['5000', [30, 18, 18, 30]],
  ['5000', [10, 1, 1, 100]],
  ['5000', [30, 1, 80, 30]],
  ['500', [30, 8, 30]],
  ['150', [40, 40, 40]],
])('%s, typed by a fast hand, stays where it is typed', async (typed, pauses) => {
  field().select();
  // For 12000 the pauses are 50 ms before the 2 and the first nought, 1 ms before each of the
  // other two, and 30 ms before Enter. Such a burst within a number must not make it a code.
  await press(paced(typed, ...pauses));
  expect([field().value, scanned]).toEqual([typed, []]);
});

test('so does what is typed more slowly, key by key', async () => {
  field().select();
  await userEvent.keyboard('12,5');
  await new Promise((resolve) => setTimeout(resolve, 80));
  for (const digit of '1234567') {
    await new Promise((resolve) => setTimeout(resolve, 80));
    await userEvent.keyboard(digit);
  }
  // Backspace has to find the digits already in the field: it takes the 7 off and leaves
  // 12,5123456.
  await userEvent.keyboard('{Backspace}');
  expect([field().value, scanned]).toEqual(['12,5123456', []]);
});

// The keypad keys carry no `text`, so the browser itself would write nothing for them; 20.5 can
// come only from their `code`. The dead key must leave no trace of its own before the é.
test.each<[name: string, keys: Key[], text: string]>([
  [
    'a keypad without NumLock',
    [
      { key: 'ArrowDown', code: 'Numpad2' },
      { key: 'Insert', code: 'Numpad0' },
      { key: 'Delete', code: 'NumpadDecimal' },
      { key: 'Clear', code: 'Numpad5' },
    ],
    '20.5',
  ],
  [
    'an accent that waits for its letter',
    [
      { key: 'Dead', code: 'Quote' },
      { key: 'é', code: 'KeyE', text: 'é' },
    ],
    'é',
  ],
])('%s writes what its presser means', async (_name, keys, text) => {
  field().select();
  await press(keys, 90);
  expect([field().value, scanned]).toEqual([text, []]);
});

test('a number that is typed right before a scan is no part of its code', async () => {
  field().select();
  const [first, ...others] = scannerKeys(MARK);
  // The 3 has no Enter, so the 80 ms before the first key of the code are all that parts them.
  await press([...scannerKeys('3', { end: [] }), { ...first!, pause: 80 }, ...others]);
  expect([field().value, scanned]).toEqual(['3', [MARK]]);
});

test('a number that Enter has ended is no part of the code that follows at once', async () => {
  field().select();
  // Two digits stay typed even at 5 ms, and their Enter closes them off, so the code 5 ms later
  // starts afresh.
  await press([...scannerKeys('12'), ...scannerKeys('4600439930155')]);
  expect([field().value, scanned]).toEqual(['12', ['4600439930155']]);
});

test('a window over the screen takes the codes while it is there', async () => {
  const inWindow: string[] = [];
  // The newest receiver gets the codes alone; once `close` has removed it, the next code goes to
  // the screen again.
  const close = receiveScans((code) => inWindow.push(code));
  await press(scannerKeys('4600439930155'));
  close();
  await press(scannerKeys('4600439930162'));
  expect([inWindow, scanned]).toEqual([['4600439930155'], ['4600439930162']]);
});

test('what is keyed behind a row that is on its way waits for it, in its order', async () => {
  const heard: string[] = [];
  let arrive = () => {};
  const row = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  let isHere = false;
  // Plays a page that can't handle F4 until its row is there: the first F4 is put off with
  // `pressAfter`, and later named keys are noted. Single characters are left to the text area.
  const hear = (event: KeyboardEvent) => {
    if (event.key === 'F4' && !isHere) pressAfter(row, event);
    else if (event.key.length > 1) heard.push(event.key);
  };
  document.addEventListener('keydown', hear);
  // A text area shows a typed Enter as a line break, so its value proves the order of digits and
  // Enter.
  await render(<textarea aria-label="search" />);
  const search = page.getByRole('textbox', { name: 'search' }).element() as HTMLTextAreaElement;
  search.focus();
  await press([{ key: 'F4', code: 'F4' }, ...scannerKeys('12')], 90);
  await press(scannerKeys('4600439930155'));
  expect([heard, search.value, scanned]).toEqual([[], '', []]);
  // Has to be true before the held F4 comes again, or `hear` would put it off once more.
  isHere = true;
  arrive();
  await expect.poll(() => scanned).toEqual(['4600439930155']);
  expect([heard, search.value]).toEqual([['F4', 'Enter'], '12\n']);
  // The listener sits on the document, which outlives this test.
  document.removeEventListener('keydown', hear);
});

test('what is typed for a window that is on its way comes into its field', async () => {
  field().focus();
  typeIntoNextWindow();
  await userEvent.keyboard('1');
  await new Promise((resolve) => setTimeout(resolve, 100));
  await userEvent.keyboard('2');
  // The field has the focus, yet the digits are held back from it.
  expect(field().value).toBe('7');
  await render(
    <div role="dialog">
      <input aria-label="count" defaultValue="1" onFocus={({ target }) => target.select()} />
    </div>,
  );
  const count = page.getByRole('textbox', { name: 'count' }).element() as HTMLInputElement;
  // Focusing selects the default 1, so the held digits replace it: 12, not 112.
  count.focus();
  await expect.poll(() => count.value).toBe('12');
  expect(field().value).toBe('7');
});
