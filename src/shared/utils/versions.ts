import semver from 'semver';

/** Whether a version such as "4.355" lies in a range such as ">=4.300 <5". */
export function semverCheck(versionRange: string, currentVersion: string): boolean {
  const version = semver.coerce(currentVersion);
  if (!version) throw new Error('Указана невалидная версия');
  if (semver.validRange(versionRange) === null) throw new Error('Невалидный диапазон версий');
  return semver.satisfies(version, versionRange);
}
