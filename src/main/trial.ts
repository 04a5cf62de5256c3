import type { Versions } from '#maintenance/update/main/versions.ts';
import { onLongWork } from '#shared/run/main/long-work.ts';
import { killMainProcess } from './kill.ts';
import { startAgain } from './start-again.ts';

/** How long a new version may take to show that it works, but for the time that the store's data take to follow it. */
const TRIAL_LIMIT = 120_000;
/** How long it may then take to end in good order. */
const END_LIMIT = 10_000;

/** A new version that can't run, or never shows that it works, makes room for the one before: nobody in the shop could help it. */
export function watchTrial(versions: Versions, version: string) {
  let isLate = false;
  const end = () => {
    isLate = versions.isOnTrial(version);
    if (!isLate) return;
    setTimeout(() => process.exit(1), END_LIMIT);
    killMainProcess();
  };
  let timer = setTimeout(end, TRIAL_LIMIT).unref();
  onLongWork((work) => {
    clearTimeout(timer);
    const goOn = () => {
      timer = setTimeout(end, TRIAL_LIMIT).unref();
    };
    work.then(goOn, goOn);
  });
  process.on('exit', (code) => {
    if (versions.endTrial(version, code !== 0 || isLate) === 'failed') void startAgain();
  });
}
