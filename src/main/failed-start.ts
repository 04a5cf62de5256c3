import { join } from 'node:path';
import { hasArgvFlag } from '#shared/run/arguments.ts';
import { getUserdataPath, registry } from '#shared/run/registry.ts';
import { showSystemMessage } from '#shell/node/system-message.ts';
import { findBrowser } from '../../scripts/browser.mjs';

export const FAILED_START = 'Касса не запустилась.';

const hasDisplay = () => registry.platform !== 'linux' || Boolean(registry.env.DISPLAY || registry.env.WAYLAND_DISPLAY);

export const isHeadless = () => hasArgvFlag(registry.argv, '--headless') || !hasDisplay();

/** For whoever sits at the terminal: in production the log prints nothing there. */
export function tellTerminal(what: string, failure: unknown): string {
  const reason = failure instanceof Error ? failure.message : failure;
  const text = `${what}\n${reason}\nЖурнал: ${join(getUserdataPath(), 'logs')}`;
  console.error(text);
  return text;
}

/** Ends a register that has no window to say why: whoever has clicked its icon sees no terminal either. */
export async function endWithoutWindow(what: string, failure: unknown): Promise<never> {
  const text = tellTerminal(what, failure);
  if (!isHeadless()) await showSystemMessage({ title: 'Касса', text }, findBrowser());
  process.exit(1);
}
