import { initializeSettings } from '#shared/page/settings/settings.ts';

/** What every start of the page waits for; the mocks of automated runs join here. */
export const initializeRendererSettings = (): Promise<void> => initializeSettings();
