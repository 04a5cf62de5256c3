import { type ComponentType, Fragment, type ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { AppNotification, type AppNotificationProps } from '#ui-kit/index.ts';

export const CONTAINER_ID = 'notification-container';
export const LAST_SHOWN_NOTIFICATION_KEY = 'last-shown-notification';

let Providers: ComponentType<{ children: ReactNode }> = Fragment;
let root: Root | undefined;

/** The screens below leave it this much of the window's height. */
function tellHeight() {
  const height = getContainer()?.offsetHeight ?? 0;
  document.documentElement.style.setProperty('--app-notification-height', `${height}px`);
}

/** What the page's trees stand in: without it the strip would miss the country's texts and sizes. */
export function provideNotifications(providers: typeof Providers) {
  Providers = providers;
}

export const getContainer = () => document.getElementById(CONTAINER_ID);

/** Makes the strip's place at the top of the page. */
export function setContainer() {
  const container = document.createElement('div');
  container.id = CONTAINER_ID;
  document.body.prepend(container);
  root = createRoot(container);
  new ResizeObserver(tellHeight).observe(container);
}

export function removeContainer() {
  root?.unmount();
  root = undefined;
  getContainer()?.remove();
}

/** Shows one notice at the top of the page, in place of the one before. */
export function appNotify(options: AppNotificationProps) {
  if (!getContainer()) setContainer();
  root?.render(
    <Providers>
      <AppNotification dataTestId="app-notification" {...options} />
    </Providers>,
  );
}

/** Remembers the notice that the cashier closed last, so that it doesn't come back. */
export const setLastShownId = (id: string) => localStorage.setItem(LAST_SHOWN_NOTIFICATION_KEY, id);

export const getLastShownId = () => localStorage.getItem(LAST_SHOWN_NOTIFICATION_KEY);
