import { initializeSettings } from '#shared/page/settings/settings.ts';

let starting: Promise<void> | undefined;

/** Settles when the workstation's settings are in this page; a failed start can be tried again. */
export function initializeRendererSettings(): Promise<void> {
  starting ??= initializeSettings().catch((failure: unknown) => {
    starting = undefined;
    throw failure;
  });
  return starting;
}
