// Comes before the scenarios of each file: they go on from each other in one register.
import { beforeEach } from 'vitest';

let failed: string | undefined;

beforeEach(({ task, skip, onTestFailed }) => {
  // It would wait a minute for what can't come any more.
  if (failed) skip(`goes on from "${failed}"`);
  onTestFailed(() => {
    failed = task.name;
  });
});
