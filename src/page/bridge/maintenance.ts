export { trackOperation } from '#maintenance/error-reports/policy.ts';
export { leaveBreadcrumb } from '#maintenance/error-reports/reporter.ts';
export { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
export { remoteFeatureFlagsApi, resetFeatureFlags } from '#maintenance/flags/page/remote.ts';
export { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
export { authMetric, startupMetric, syncMetric } from '#maintenance/metrics/page/metrics.ts';
export { updateAppBusClient } from '#maintenance/update/page/client.ts';
export { selectors as updateSelectors } from '#maintenance/update/page/state.ts';
