/*
 * Fake timers play a terminal that answers only after the cashier has gone on, to show which late
 * answers are kept by request id and which are dropped.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { createLeftMoves } from './left-moves.ts';

it('keeps what a terminal has charged that the cashier has left, though it was asked once more meanwhile', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { end, find, unlessLeft } = createLeftMoves();
  async function leave() {
    let tell!: (answer: MoveAnswer) => void;
    const left = unlessLeft('a', new Promise((resolve) => (tell = resolve)), (go) => go());
    await vi.runAllTimersAsync();
    expect(await left).toMatchObject({ kind: 'unknown', isLeft: true });
    return tell;
  }
  // The second leaving offers the way out after 0 ms, since the first is still unanswered.
  const [move, ask] = [await leave(), await leave()];
  // Nobody waits as long again before the terminal has answered.
  const offer = vi.fn();
  void unlessLeft('b', new Promise(() => {}), offer);
  await vi.advanceTimersByTimeAsync(1);
  expect(offer).toHaveBeenCalled();
  move({ kind: 'moved', slip: {} });
  // An unknown answer that comes last must not replace the charge.
  ask({ kind: 'unknown', advice: '' });
  await vi.runAllTimersAsync();
  expect(find('a')).toMatchObject({ kind: 'moved' });

  // A terminal that has served the next customer holds nothing back any more.
  void unlessLeft('c', new Promise(() => {}), (go) => go());
  await vi.runAllTimersAsync();
  expect(find('c')).toMatchObject({ isLeft: true });
  // No entry is called 'd', so the whole map is walked and the unanswered 'c' goes.
  end('d');
  expect(find('c')).toBeUndefined();
});
