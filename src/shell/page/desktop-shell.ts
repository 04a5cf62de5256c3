import { holdBrowserKeys } from './browser-keys.ts';
import { watchDisplays } from './displays.ts';
import { keepDisplayAwake } from './keep-awake.ts';
import { configureMenu } from './menu-bar.ts';
import { offerMessageBoxes } from './message-box.ts';
import { request } from './requests.ts';
import { keepMinimumSize, namePlaces } from './window-size.ts';

type ShellPage = {
  minimumSize: { width: number; height: number };
  /** Asked when somebody wants to load the page anew by the menu. */
  mayReload: () => boolean;
};

/** Makes a browser's page the page of a desktop application. */
export function settleInShell({ minimumSize, mayReload }: ShellPage) {
  holdBrowserKeys();
  namePlaces();
  offerMessageBoxes();
  configureMenu(mayReload);
  keepDisplayAwake();
  keepMinimumSize(minimumSize.width, minimumSize.height);
  watchDisplays().catch(reportError);
}

/** Loads this page anew, with nothing left in its memory. */
export const reloadPage = () => request('shell:reload');

/** Closes the foreign window that this page has opened under the address: it can't reach back, and so this page can't either. */
export const closePopup = (address: string) => request('shell:close-popup', address);

/** Brings such a window in front of the others. */
export const showPopup = (address: string) => request('shell:show-popup', address);

/** What a page can ask of the shell. */
export const desktopShell = {
  openExternal: (url: string) => void request('shell:open-external', url).catch(reportError),
  relaunch: () => void request('shell:relaunch').catch(reportError),
};
