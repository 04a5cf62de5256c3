import semver from 'semver';
import { registry } from '../run/registry.ts';

/** Whether a version such as "4.355" lies in a range such as ">=4.300 <5". */
export function semverCheck(versionRange: string, currentVersion: string): boolean {
  const parts = /(\d+)(?:\.(\d+))?(?:\.(\d+))?/.exec(currentVersion)?.slice(1);
  if (!parts) throw new Error('Указана невалидная версия');
  if (semver.validRange(versionRange) === null) throw new Error('Невалидный диапазон версий');
  // As numbers: a part may be written "05", which the library takes for no version at all.
  const version = parts.map((part) => Number(part ?? 0)).join('.');
  return semver.satisfies(version, versionRange);
}

/** Whether this workstation can run the current desktop shell: only old versions of Windows can't. */
export function isCompatibleWithModernShell(release: string, osVersion: string): boolean {
  return !registry.isWin32 || Number.parseInt(release, 10) >= 10 || /Windows 1[01]/.test(osVersion);
}
