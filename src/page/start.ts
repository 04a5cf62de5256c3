import { initializeSettings } from '#shared/page/settings/settings.ts';
import { installMocks } from './mocks/install.ts';

/** What every sign-in waits for. */
export async function initializeRendererSettings(): Promise<void> {
  await initializeSettings();
  await installMocks();
}
