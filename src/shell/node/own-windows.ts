import type { ShellWindow } from './window.ts';

/** Every open window that shows a page of ours; foreign pages are never among them. */
export const ownWindows = new Set<ShellWindow>();
