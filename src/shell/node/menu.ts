/*
 * Serves the menu requests of pages: a role with an entry in the table runs that window action,
 * and any other role goes to the window's `edit`.
 */
import { MENU, type MenuRole } from '../menu.ts';
import { serveRequest } from './requests.ts';
import type { ShellWindow } from './window.ts';

const OF_THE_WINDOW: Partial<Record<MenuRole, (window: ShellWindow) => unknown>> = {
  reload: (window) => window.reload(),
  forceReload: (window) => window.reload({ ignoreCache: true }),
  toggleDevTools: (window) => window.openDevTools(),
  toggleFullScreen: (window) => window.toggleFullScreen(),
};

/** Does for our pages what their menu bar offers. */
export function serveMenu() {
  serveRequest(MENU, ([value], window) => {
    const role = value as MenuRole;
    const act = OF_THE_WINDOW[role];
    // A promise returned here is waited for before the page gets its answer.
    return act ? act(window) : window.edit(role);
  });
}
