// Starts the register: the version that an update has brought, or the one that was installed.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { openVersions } from '#maintenance/update/main/versions.ts';
import { endWithoutWindow, FAILED_START } from './failed-start.ts';
import { watchTrial } from './trial.ts';

const versions = openVersions();

for (const version of versions.candidates()) {
  if (version === null) {
    await import('./register.ts').catch((failure) => endWithoutWindow(FAILED_START, failure));
    break;
  }
  try {
    versions.requireWhole(version);
    if (versions.beginTrial(version)) watchTrial(versions, version);
    const program = join(versions.folder, version, 'dist/main/register.js');
    await import(/* @vite-ignore */ pathToFileURL(program).href);
    break;
  } catch (failure) {
    console.error(`Версия ${version} не запускается`, failure);
    versions.endTrial(version, true);
  }
}
