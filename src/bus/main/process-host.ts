import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { logger } from '#shared/logger/logger.ts';

const END_LIMIT = 3000;

/** Keeps one worker process: started by the first call that needs it, and by the next one after it has ended. */
export interface ProcessHost {
  getWorker(): Promise<ChildProcess>;
  /** Ends a process that has failed its caller. One that was started since is left alone. */
  reset(failed?: ChildProcess): Promise<void>;
}

/** `subject` stands in the log after "процесс". */
export function createProcessHost(start: () => ChildProcess, subject: string): ProcessHost {
  let current: ChildProcess | undefined;
  let ending: Promise<void> | undefined;

  async function end(worker: ChildProcess) {
    const ended = once(worker, 'exit').then(() => true);
    if (!worker.kill()) {
      logger.error(`Не удалось завершить процесс ${subject} (kill вернул false)`);
    } else if (await Promise.race([ended, delay(END_LIMIT, false, { ref: false })])) {
      logger.info(`Процесс ${subject} успешно завершён`);
    } else {
      logger.error(`Процесс ${subject} не завершился за ${END_LIMIT}ms`);
    }
  }

  return {
    async getWorker() {
      await ending;
      if (current) return current;
      const worker = start();
      worker.on('error', (error) => logger.error(`Ошибка процесса ${subject}`, error));
      worker.on('exit', (code) => {
        logger.info(`Процесс ${subject} завершён`, code);
        if (current === worker) current = undefined;
      });
      current = worker;
      return worker;
    },
    reset(failed = current) {
      if (ending || !failed || failed !== current) return ending ?? Promise.resolve();
      current = undefined;
      ending = end(failed).finally(() => {
        ending = undefined;
      });
      return ending;
    },
  };
}
