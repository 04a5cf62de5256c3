/*
 * Gathers the cashier, the store, the register and the versions from the workstation and the
 * system, and hands them to the chat in one call.
 */
import { runHelpDeskEddy } from '#screens/shell/help/index.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { systemService } from '#shared/run/system-facts.ts';
import type { Workstation } from '../../session/workstation.ts';

/** Opens the chat with all that the support would ask for first. */
export function startSupportChat({ cashierManager, context, settingsManager, signIn }: Workstation) {
  // With no register in the settings its fields stay undefined, and the chat opens all the same.
  const { settings, state } = settingsManager.loadLocalSettings().fr ?? {};
  return runHelpDeskEddy({
    name: formatCashierName(cashierManager.mainOrFirstCashier()),
    email: context.authUid,
    retailStore: signIn.store.name,
    version: systemService.softwareVersion,
    frName: settings?.name,
    ffdFn: state?.ffd?.memory,
    ffdDevice: state?.ffd?.device,
    os: systemService.osVersion,
  });
}
