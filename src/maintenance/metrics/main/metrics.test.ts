/*
 * Drives the main process's metrics with a frozen clock and checks the log lines and the
 * transactions sent. The metrics are module-wide, so each test begins its own run, while the hooks
 * renew the clock, the environment and the sender.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addLogOutput } from '#shared/logger/logger.ts';
import { registry, restart } from '#shared/run/registry.ts';
import { authMetric, handleMetricBusEvent, startupMetric, syncMetric } from './metrics.ts';
import { configurePerformanceMetricsReporter, type ReportTransaction } from './reporter.ts';

const sent: ReportTransaction[] = [];
const lines: string[] = [];
let stopOutput: () => void;

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.stubEnv('APP_PROCESS_START_MS', undefined);
  // With the clock at 1,000,000 and 0.2 s of uptime, the process began at 999,800.
  vi.spyOn(process, 'uptime').mockReturnValue(0.2);
  sent.length = 0;
  lines.length = 0;
  stopOutput = addLogOutput(({ message }) => lines.push(message));
  configurePerformanceMetricsReporter((event) => sent.push(event));
});
afterEach(() => {
  stopOutput();
  configurePerformanceMetricsReporter(undefined);
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

it('measures the start-up from the start of the process, with the marks of the page', () => {
  startupMetric.begin();
  vi.advanceTimersByTime(100);
  startupMetric.mark('window_visible');
  // Carries its own time: 1,000,250 less 999,800 gives 450, although the clock here stands at
  // 1,000,100.
  handleMetricBusEvent({
    metric: 'startup',
    type: 'mark',
    at: 1_000_250,
    name: 'first_screen',
    extra: { screen: 'login' },
  });
  vi.advanceTimersByTime(500);
  // Comes at 800 but is ignored, since the first such mark counts.
  startupMetric.mark('first_screen');
  startupMetric.mark('ready');
  // The run ended with the mark before, so this adds no second line.
  startupMetric.mark('ready');
  expect(lines).toEqual([
    expect.stringMatching(/^\[startup] window_visible=300ms first_screen=450ms ready=800ms screen=login rss=\d+MB$/),
  ]);
  expect(sent).toMatchObject([
    { transaction: 'startup.login', measurements: { window_visible: 300, first_screen: 450, ready: 800 } },
  ]);
});

it('counts a restarted register anew', () => {
  startupMetric.begin();
  expect(process.env.APP_PROCESS_START_MS).toBe('999800');
  registry.desktopShell = { openExternal() {}, relaunch() {} };
  restart();
  registry.desktopShell = undefined;
  // Had the value stayed, the next start would be measured from the old process.
  expect(process.env.APP_PROCESS_START_MS).toBeUndefined();
});

it('drops a sign-in that was given up, and tells a whole one', () => {
  // Dropped, as no sign-in has begun.
  authMetric.mark('credentials_checked');
  authMetric.begin();
  authMetric.cancel();
  authMetric.finish();
  expect(lines).toEqual([]);
  // Also replaces the run that the cancelled sign-in left open in the collector.
  authMetric.begin();
  authMetric.mark('credentials_checked');
  vi.advanceTimersByTime(30);
  authMetric.mark('store_selected', { stores: 'multi' });
  authMetric.finish();
  authMetric.finish();
  // Only steps with both ends marked become spans, so app_init and sync are absent.
  expect(sent).toMatchObject([
    { transaction: 'auth.multi_store', spans: [{ name: 'store_choice', start: 0, end: 30 }, { name: 'after_store' }] },
  ]);
});

it('tells the values of a synchronisation, the last word having the finish', () => {
  syncMetric.begin();
  syncMetric.value('goods', 1);
  syncMetric.value('pages', 3);
  syncMetric.finish({ values: { goods: 2 } });
  // goods keeps its first place though its value was replaced.
  expect(lines).toEqual([expect.stringMatching(/^\[sync] finished=0ms goods=2 pages=3 rss/)]);
});
