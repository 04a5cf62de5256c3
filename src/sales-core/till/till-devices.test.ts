/*
 * Drives a terminal whose answers stay pending until the test gives them, under fake timers. The
 * cashier leaves a move, its answer comes late, and a later question about the same request has to
 * find it.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { OnSilence } from '#payments/terminals/contract.ts';
import { pinpads } from '#payments/terminals/page/pinpads.ts';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { kopecks } from '#shared/domain/money.ts';
import { TERMINAL_PATIENCE } from './left-moves.ts';
import { createTillDevices } from './till-devices.ts';

it('tells nothing to the next payment of a terminal that the cashier has left, and keeps what that has charged', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  let onSilence: OnSilence | undefined;
  const answers: ((answer: MoveAnswer) => void)[] = [];
  // Answers are resolved by index in the order of the calls: 0 belongs to the move, 1 to the first
  // question.
  const hang = () => new Promise<MoveAnswer>((resolve) => answers.push(resolve));
  vi.spyOn(pinpads, 'saleTerminalOf').mockReturnValue({
    move(_, tell) {
      onSilence = tell;
      return hang();
    },
    ask: hang,
  });
  const devices = createTillDevices({ loadLocalSettings: () => ({}) } as never, {} as never, () => false);
  const report = vi.fn();
  const terminal = devices.getTerminal()!(report);
  const request = { id: 'a', sum: kopecks(100), direction: 'take' } as const;
  const leave = async (answer: Promise<MoveAnswer>) => {
    await vi.advanceTimersByTimeAsync(TERMINAL_PATIENCE);
    // `cancel` is taken from the latest report, so each wait has to report anew after `mockClear`.
    report.mock.lastCall![0].cancel?.();
    return answer;
  };

  expect(await leave(terminal.move(request))).toMatchObject({ kind: 'unknown', isLeft: true });
  report.mockClear();
  onSilence!(true);
  expect(report).not.toHaveBeenCalled();

  const asked = terminal.ask(request);
  await vi.advanceTimersByTimeAsync(0);
  answers[0]!({ kind: 'moved', slip: {} });
  await leave(asked);
  answers[1]!({ kind: 'unknown', advice: '' });
  await vi.advanceTimersByTimeAsync(0);
  // Nothing resolves a third answer: `moved` can only be the late one of the move, which the
  // `unknown` after it hasn't replaced.
  expect(await leave(terminal.ask(request))).toMatchObject({ kind: 'moved' });
});
