import { semverCheck } from '#shared/utils/versions.ts';
import { dictionaryErrorsChzLocalModule } from './errors.ts';
import type { LocalModuleState } from './slice.ts';
import { offlineCheckMarkTxt } from './texts.ts';

/** The lowest version of the module that the marking system still works with. */
const ACTUAL_CHZ_VERSION = '1.3.1';

export function isChZVersionActual(version = ACTUAL_CHZ_VERSION): boolean {
  try {
    return semverCheck(`>=${ACTUAL_CHZ_VERSION}`, version);
  } catch {
    // Without a number nobody can say that it is old.
    return true;
  }
}

/** What the sale page warns of; nothing while the module is as it should be. */
export function warningOf({ status, version }: Pick<LocalModuleState, 'status' | 'version'>) {
  if (!status) return undefined;
  if (!isChZVersionActual(version)) return 'offline-check-mark.chz-local-module-out-of-date-error-text';
  return status === 'ready' ? undefined : 'offline-check-mark.chz-local-module-not-working-error-text';
}

const NOTICES = {
  ready: ['success', 'offline-check-mark.diagnostic-screen-status-mapper.module-works-correctly'],
  initialization: ['info', 'diagnostic-screen-status-mapper.module-initialization-message'],
  not_configured: ['warning', 'diagnostic-screen-status-mapper.module-not-working-message'],
  sync_error: ['warning', 'offline-check-mark.sync-error-message'],
  failure: ['warning', 'offline-check-mark.failure'],
} as const;

/** How the module does, in words. */
export function getDiagnosticScreenStatus(status: LocalModuleState['status'], errorCode = 0) {
  if (status && status in NOTICES) {
    const [type, key] = NOTICES[status as keyof typeof NOTICES];
    return { type, message: offlineCheckMarkTxt(key) };
  }
  const fallback = offlineCheckMarkTxt('offline-check-mark.diagnostic-screen-status-fallback-error');
  const reason = dictionaryErrorsChzLocalModule(errorCode, fallback);
  const message = offlineCheckMarkTxt('diagnostic-screen-status-mapper.module-error-base') + reason;
  return { type: 'warning' as const, message };
}
