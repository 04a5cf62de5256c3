/*
 * Teaches the error reporter the page's error types, screen ids and driver commands, starts it,
 * and then feeds it from errorReportService, uncaught errors and unhandled rejections. It also
 * replaces apiConnection.send with a wrapper that notes each answered request. Every call of
 * startReports adds another wrapper and another pair of listeners, so it is to be called once per
 * page.
 */
import { apiConnection } from '#api/client.ts';
import * as apiErrors from '#api/errors.ts';
import { FR_DRIVER_METHOD_NAMES } from '#fiscal/channel.ts';
import * as fiscalErrors from '#fiscal/errors.ts';
import { teachErrorTypes } from '#maintenance/error-reports/identify.ts';
import { reportException } from '#maintenance/error-reports/policy.ts';
import { leaveBreadcrumb, startErrorReports } from '#maintenance/error-reports/reporter.ts';
import { teachNames } from '#maintenance/error-reports/vocabulary.ts';
import * as receiptErrors from '#receipt/exceptions.ts';
import { PAGE_IDS } from '#screens/shell/menu/index.ts';
import { errorReportService } from '#shared/page/error-report.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';

/** Reports what goes wrong on this page, with the steps before it. */
export function startReports() {
  for (const errors of [apiErrors, fiscalErrors, receiptErrors]) teachErrorTypes(errors);
  teachNames({ screens: PAGE_IDS, commands: FR_DRIVER_METHOD_NAMES });
  startErrorReports({
    process: 'renderer',
    // Read on demand, because entry.tsx calls startReports before it begins to load the settings.
    getAddress: () => Settings.get.settingsObject.errorReportUrl,
    post: shellFetch,
  });
  errorReportService.connect(reportException);
  addEventListener('error', ({ error }) => {
    // The browser's own complaints about the layout come without an error.
    if (error) reportException(error, { isUnhandled: true });
  });
  addEventListener('unhandledrejection', ({ reason }) => reportException(reason, { isUnhandled: true }));

  // Kept before the replacement: calling apiConnection.send inside the wrapper would make it call
  // itself forever.
  const { send } = apiConnection;
  apiConnection.send = async (url, init) => {
    const answer = await send(url, init);
    // Left for an answer of whatever status. If send rejects, there is no breadcrumb and the
    // caller gets the error unchanged.
    leaveBreadcrumb('fetch', { url, method: init.method, status_code: answer.status });
    return answer;
  };
}
