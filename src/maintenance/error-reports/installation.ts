import { registry } from '#shared/run/registry.ts';

/** By these the processes that the main one starts know whom they report for. */
export const INSTALLATION_ID = 'POS_REPORT_INSTALLATION_ID';
export const COUNTRY = 'POS_REPORT_COUNTRY';

export const readReportInstallationEnv = () => ({
  country: registry.env[COUNTRY],
  installationId: registry.env[INSTALLATION_ID],
});
