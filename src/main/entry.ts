// Starts the register: the version that an update has brought, or the one that was installed.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { openVersions } from '#maintenance/update/main/versions.ts';
import { endWithoutWindow, FAILED_START } from './failed-start.ts';
import { killMainProcess } from './kill.ts';
import { startAgain } from './start-again.ts';

/** How long a new version may take to show its page for the first time. */
const TRIAL_LIMIT = 120_000;
/** How long it may then take to end in good order. */
const END_LIMIT = 10_000;

const versions = openVersions();

/** A new version that can't run, or shows no page, makes room for the one before: nobody in the shop could help it. */
function watchTrial(version: string) {
  let isLate = false;
  setTimeout(() => {
    isLate = versions.isOnTrial(version);
    if (!isLate) return;
    setTimeout(() => process.exit(1), END_LIMIT);
    killMainProcess();
  }, TRIAL_LIMIT).unref();
  process.on('exit', (code) => {
    if (versions.endTrial(version, code !== 0 || isLate) === 'failed') void startAgain();
  });
}

for (const version of versions.candidates()) {
  if (version === null) {
    await import('./register.ts').catch((failure) => endWithoutWindow(FAILED_START, failure));
    break;
  }
  try {
    versions.requireWhole(version);
    if (versions.beginTrial(version)) watchTrial(version);
    const program = join(versions.folder, version, 'dist/main/register.js');
    await import(/* @vite-ignore */ pathToFileURL(program).href);
    break;
  } catch (failure) {
    console.error(`Версия ${version} не запускается`, failure);
    versions.endTrial(version, true);
  }
}
