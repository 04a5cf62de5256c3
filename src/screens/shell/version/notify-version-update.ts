/*
 * Turns a version notice into a strip on the page and remembers the one a cashier has closed.
 * notifyVersionUpdate first compares the notice's identity with the stored one, then lets
 * mapActionsByType choose what the button does from the notice and the operating system. An update
 * that finds nothing or fails is reported to the cashier.
 */
import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import {
  appNotify,
  getLastShownId,
  removeContainer,
  setLastShownId,
} from '#maintenance/notifications/page/app-notify.tsx';
import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { isLinux, isOutdatedWindows, openLinuxInstructions } from '#maintenance/update/page/platform.ts';
import { tellFailedUpdate } from '#maintenance/update/page/tell-failed.ts';
import type { VersionNotice } from '#shared/domain/context.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import type { AppNotificationProps } from '#ui-kit/index.ts';
import { versionControllerTxt } from './texts.ts';

async function update(): Promise<void> {
  try {
    // False is an ordinary answer, that there is no newer version; failures arrive as exceptions.
    const isFound = await updateAppBusClient.quickUpdate();
    if (!isFound) showAlert({ content: versionControllerTxt('version-controller.no-update-available') });
  } catch (failure) {
    // Not thrown again, so a caller awaiting the button's action sees no rejection from
    // quickUpdate.
    tellFailedUpdate(failure);
  }
}

/** What the button of a notice does; a promise ends with the update that has changed nothing. */
export function mapActionsByType(actionType?: string, link?: string): () => void | Promise<void> {
  // Comes before the system checks, so a link opens on Linux too. A 'link' action without a link
  // falls through to them.
  if (actionType === 'link' && link) return () => openExternalUrl(link);
  // On Linux every other action leads to the instructions, and quickUpdate is not called.
  if (isLinux()) return openLinuxInstructions;
  if (actionType === 'update' && isOutdatedWindows()) {
    return () => void showAlert({ content: versionControllerTxt('version-controller.os-update-warning') });
  }
  // Also the answer for a missing or unknown action type.
  return update;
}

/** The notice as this cashier has seen it. */
function identityOf(notification: VersionNotice): string {
  const cashier = applicationContextService.ac?.cashierManager.mainOrFirstCashier();
  // The whole notice counts, so a changed text or button makes it new. The cashier's uuid keeps
  // one cashier's closing from hiding the notice from another; with no cashier the notice stands
  // alone.
  return JSON.stringify(notification) + (cashier ? parseId(cashier.id).uuid : '');
}

/** Shows a notice on the running version, unless this cashier has closed it. */
export function notifyVersionUpdate(notification: VersionNotice): void {
  const { type, text, buttonText, onUpdateAction, link } = notification;
  const identity = identityOf(notification);
  // Errors are not stopped here by an earlier showing: they get no onClose below, so their
  // identity is not stored.
  if (identity === getLastShownId()) return;
  const isError = type === 'error';
  appNotify({
    type: isError ? 'danger' : (type as AppNotificationProps['type']),
    children: text,
    actionLabel: buttonText,
    onAction: mapActionsByType(onUpdateAction, link),
    // An error stays until the version has changed.
    onClose: isError
      ? undefined
      : () => {
          setLastShownId(identity);
          removeContainer();
        },
  });
}
