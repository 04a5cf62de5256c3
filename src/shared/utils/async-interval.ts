import { runInBackground } from '../logger/logger.ts';

/** Repeats a call with a pause after each run, so that runs never overlap; answers how to stop. A failed run is the last. */
export function setAsyncInterval(callback: () => Promise<unknown>, timeout: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;

  function arm() {
    if (isStopped) return;
    timer = setTimeout(() => runInBackground(callback().then(arm), 'Повторяемая работа остановлена'), timeout);
  }
  arm();
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}
