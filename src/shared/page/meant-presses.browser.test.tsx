/*
 * Mounts small payment forms and checks which presses answer them. Keys go through a browser
 * command and taps are dispatched as mouse events; what gets past the filter of meant-presses.ts
 * lands in the shared `answers`. That filter keeps its state in its module, beyond the end of a
 * test, so the tests that press keys finish with Escape, which clears the last press.
 */
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { beforeEach, expect, test } from 'vitest';
import { commands, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MODAL_GROUP_NAME } from './focus.ts';
import { read } from './meant-presses.fixture.ts';
import { endRun, useQuestionShown } from './meant-presses.ts';
import { ENTER, type Key, pressKeys } from './scanner.fixture.ts';

const HELD: Key = { ...ENTER, autoRepeat: true };
const SPACE: Key = { key: ' ', code: 'Space', text: ' ' };
const ESCAPE: Key = { key: 'Escape', code: 'Escape' };
const TAB: Key = { key: 'Tab', code: 'Tab' };
const DIGIT: Key = { key: '5', code: 'Digit5', text: '5' };
const CONTROL_ENTER: Key = { ...ENTER, modifiers: 2 };

const answers: string[] = [];
const press = (...keys: Key[]) => pressKeys(commands.pressKeys, keys, 120);

type Props = {
  heardAtOnce?: 'Enter' | undefined;
  /** So many milliseconds a slow machine takes to draw it. */
  drawing?: number;
};

function Question({ heardAtOnce, drawing = 0 }: Props) {
  // Blocks the page while rendering, before the layout effect of `useQuestionShown` runs, so keys
  // pressed meanwhile are heard only after the question is shown.
  for (const end = performance.now() + drawing; performance.now() < end; );
  useQuestionShown({ heardAtOnce });
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        answers.push('paid');
      }}
      onKeyDown={({ key, ctrlKey }) => key === 'Enter' && ctrlKey && answers.push('paid by Ctrl')}
    >
      <input aria-label="sum" />
      {/* biome-ignore lint/a11y/noAutofocus: what a hasty key would press */}
      <button type="submit" autoFocus>
        Оплатить
      </button>
    </form>
  );
}

/** Behind a window that asks something. */
function Payment({ step }: { step: string }) {
  useQuestionShown({ step, isOnPage: true });
  const window = (
    <div data-focus-lock={`${MODAL_GROUP_NAME}-1`}>
      <Question />
    </div>
  );
  return createPortal(window, document.body);
}

function Till(props: Props) {
  const [isOpen, setOpen] = useState(false);
  return isOpen ? (
    <Question {...props} />
  ) : (
    // biome-ignore lint/a11y/noAutofocus: as above
    <button type="button" autoFocus onClick={() => setOpen(true)}>
      Открыть
    </button>
  );
}

beforeEach(() => void answers.splice(0));

// The last column holds what was answered before the question could be read. Space leaves `last`
// undefined, so a payment with `heardAtOnce` takes the next Enter; when Enter itself has opened
// it, `last` equals `heardAtOnce`, and the wait becomes 1000 ms instead.
test.each<[name: string, keys: Key[], heardAtOnce: 'Enter' | undefined, answers: string[]]>([
  ['a doubled Enter', [ENTER, ENTER], undefined, []],
  ['a held Enter', [ENTER, ...Array<Key>(8).fill(HELD)], undefined, []],
  ['a doubled Space', [SPACE, SPACE], undefined, []],
  ['Enter after a step to the field', [ENTER, { ...TAB, modifiers: 8 }, DIGIT, ENTER], undefined, ['paid']],
  ['Enter in a payment that another key has opened', [SPACE, ENTER], 'Enter', ['paid']],
  ['Enter in a payment that it has opened itself', [ENTER, ENTER], 'Enter', []],
  ['Ctrl+Enter there', [SPACE, CONTROL_ENTER], 'Enter', []],
])('%s', async (_name, keys, heardAtOnce, expected) => {
  await render(<Till heardAtOnce={heardAtOnce} />);
  await press(...keys);
  await expect.element(page.getByText('Оплатить')).toBeVisible();
  expect(answers).toEqual(expected);
  answers.length = 0;
  // A refused press starts the wait over, so this has to outlast all of it: 650 ms against 600, or
  // 1050 against the 1000 of a payment that its own key opened.
  await read(heardAtOnce && 1050);
  await press(ENTER);
  expect(answers).toEqual(['paid']);
  // The next test begins without this Enter.
  await press(ESCAPE);
});

/** Taps a button as if it stood there on the screen. */
function tap(name: string, clientX: number) {
  const at = { bubbles: true, cancelable: true, clientX, clientY: 5, detail: 1 };
  const button = page.getByRole('button', { name }).element();
  for (const type of ['mousedown', 'click']) button.dispatchEvent(new MouseEvent(type, at));
}

test('a hasty second tap presses neither the button that has come to its place nor one behind a closed window', async () => {
  const { rerender } = await render(<Till />);
  tap('Открыть', 5);
  await expect.element(page.getByText('Оплатить')).toBeVisible();
  // This is 30 px from the first tap, within the 50 of one place, and too early, so both events
  // are suppressed.
  tap('Оплатить', 35);
  expect(answers).toEqual([]);
  await read();
  tap('Оплатить', 35);
  await rerender(
    <button type="button" onClick={() => answers.push('behind')}>
      Позади
    </button>,
  );
  // Only 5 px from the tap that has just closed the question, this counts as its double. At 300
  // the distance is 270, and the button hears it.
  tap('Позади', 30);
  expect(answers).toEqual(['paid']);
  tap('Позади', 300);
  expect(answers).toEqual(['paid', 'behind']);
});

test('a window stays read, whatever changes behind it', async () => {
  const { rerender } = await render(<Payment step="asked" />);
  await read();
  // If this step showed the question anew, the Enter right after it would come within 600 ms and
  // be refused.
  await rerender(<Payment step="running" />);
  await press(ENTER);
  expect(answers).toEqual(['paid']);
  await press(ESCAPE);
});

test('a window that the end of a run of Enters has opened is read as soon as any other', async () => {
  await render(<Till />);
  await press(ENTER);
  await expect.element(page.getByText('Оплатить')).toBeVisible();
  // With a question shown this changes nothing; otherwise the wait would become 1000 ms and refuse
  // the Enter that follows `read`.
  endRun();
  await read();
  await press(ENTER);
  expect(answers).toEqual(['paid']);
  await press(ESCAPE);
});

test('a press that came while the question was being drawn gives no other one the right to answer it', async () => {
  await render(<Till drawing={500} />);
  // The second Enter carries a timestamp from before the question could be read, so it is refused.
  // The new wait of 600 ms runs from when it is handled, not from that timestamp, so the third is
  // early too.
  await press(ENTER, ENTER, { ...ENTER, pause: 650 });
  await expect.element(page.getByText('Оплатить')).toBeVisible();
  expect(answers).toEqual([]);
  await press(ESCAPE);
});
