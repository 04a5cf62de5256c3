import { exportReportInstallationEnv } from '#maintenance/error-reports/main/installation.ts';
import { reportCrash } from '#maintenance/error-reports/policy.ts';
import { reportTransaction, startErrorReports } from '#maintenance/error-reports/reporter.ts';
import { configurePerformanceMetricsReporter } from '#maintenance/metrics/main/reporter.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import type { ShellWindow } from '#shell/node/window.ts';
import { Settings } from './settings.ts';

/** Begins to report what goes wrong in this process; to be called before any other process is started. */
export function startReports() {
  exportReportInstallationEnv(getUserdataPath(), () => Settings.get.country);
  startErrorReports({
    process: 'main',
    getAddress: () => Settings.get.settingsObject.errorReportUrl,
    post: fetch,
  });
  configurePerformanceMetricsReporter(reportTransaction);
}

/** The browser's words for the end of a page's process, as reports have them. */
const EXIT_REASONS: Record<string, string> = {
  normal: 'clean-exit',
  abnormal: 'abnormal-exit',
  'oom killed': 'oom',
  'failed to launch': 'launch-failed',
  'integrity failure': 'integrity-failure',
};

export function reportCrashes(window: ShellWindow) {
  window.on('gone', ({ status, errorCode }) => {
    reportCrash({ type: 'renderer', reason: EXIT_REASONS[status] ?? status, exitCode: errorCode });
  });
}
