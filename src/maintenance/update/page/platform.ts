import { Settings } from '#shared/page/settings/settings.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';

/** Every system on which the register doesn't replace itself counts as one. */
export const isLinux = () => !['win32', 'darwin'].includes(systemService.platform);

/** A Windows that the next versions don't run on. */
export const isOutdatedWindows = () => !isCompatibleWithModernShell(systemService.release, systemService.osVersion);

export const openLinuxInstructions = () => openExternalUrl(Settings.get.settingsObject.linuxInstallUrl);
