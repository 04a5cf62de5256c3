import { initializeSettings } from '#shared/page/settings/settings.ts';
import { areRequestsMocked } from '#shared/run/test-env.ts';

/** What every sign-in waits for. */
export async function initializeRendererSettings(): Promise<void> {
  await initializeSettings();
  if (!areRequestsMocked) return;
  const { installMocks } = await import('./mocks/install.ts');
  await installMocks();
}
