// Comes before the scenarios of each file: they go on from each other in one register.
import { beforeEach, type RunnerTestCase, type RunnerTestSuite } from 'vitest';

const testsOf = ({ tasks }: RunnerTestSuite): RunnerTestCase[] =>
  tasks.flatMap((task) => (task.type === 'suite' ? testsOf(task) : task));

beforeEach(({ task, onTestFailed }) =>
  onTestFailed(() => {
    // They would wait a minute each for what can't come any more.
    for (const next of testsOf(task.file).filter(({ result }) => !result)) {
      Object.assign(next, { mode: 'skip', result: { state: 'skip', note: `goes on from "${task.name}"` } });
    }
  }),
);
