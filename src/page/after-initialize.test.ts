/*
 * Runs the start-up function twice against fakes that log every call by name, then reports the
 * connection as lost and as restored, so one array shows both order and number of calls.
 */
import { expect, it, vi } from 'vitest';
import { createAfterInitializeApplication, posStateInterval } from './after-initialize.ts';

function start(isUiTest: boolean) {
  const calls: string[] = [];
  const call = (name: string) => () => void calls.push(name);
  // Stays a no-op when `isUiTest` is true, because no listener is registered then.
  let onStatus = (_isOnline: boolean) => {};
  const afterInitializeApplication = createAfterInitializeApplication({
    isUiTest,
    startDiagnostic: call('diagnostic'),
    reconnectDisplay: call('display'),
    onlineStatus: {
      addOnlineStatusListener: (callback) => {
        calls.push('listener');
        onStatus = callback;
      },
      // The callback is dropped, so only the period is checked, not the periodic send.
      addOnlineStatusInterval: (_callback, period) => void calls.push(`interval ${period}`),
      start: call('status'),
    },
    retrySend: call('retry'),
    sendPosState: call('state'),
    watchFlags: vi.fn(call('watcher')),
  });
  afterInitializeApplication();
  afterInitializeApplication();
  onStatus(false);
  onStatus(true);
  return calls;
}

it('sets the page going once, however often the sales application says that it has started', () => {
  const again = ['diagnostic', 'display', 'state'];
  const once = ['listener', `interval ${posStateInterval}`, 'status', 'watcher'];
  // The lone 'retry' comes from `onStatus(true)`; `onStatus(false)` adds nothing.
  expect(start(false)).toEqual(['diagnostic', 'display', ...once, 'state', ...again, 'retry']);
  expect(start(true)).toEqual(['diagnostic', 'display', 'diagnostic', 'display']);
});
