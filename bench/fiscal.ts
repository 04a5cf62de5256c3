/*
 * Compares an operation of the test register with two bare calls to the main process, both made
 * from the page. `measureInPage` is sent to the page as source text, so it can use only the page's
 * globals and what it declares itself. Node starts the register, waits for the page and divides
 * the two medians.
 */
import type { FromMain, ToMain } from '#shell/messages.ts';
import { untilWhole } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import type { Globals } from '../src/page/globals.ts';
import type { Figure } from './figure.ts';
import { LIMITS } from './limits.ts';

declare const fr: Globals['fr'];
declare const shellSend: (text: string) => void;
declare let shellReceive: (topic: string, text: string) => void;

/** Times operations of the test register and calls of the main process alone, turn by turn. */
async function measureInPage() {
  let answered = () => {};
  const receive = shellReceive;
  const BARE_ID = -1;
  // Takes out only the answers to the bare calls and passes everything else on, as the register's
  // own operations need their answers too.
  shellReceive = (topic, text) => {
    const [kind, id] = JSON.parse(text.split('\n')[0]!.slice(1)) as FromMain;
    if (kind === 'answer' && id === BARE_ID) answered();
    else receive(topic, text);
  };
  const bareCall = () =>
    new Promise<void>((resolve) => {
      // There is one place for a waiting call, so bare calls must follow one another; a second one
      // at the same time would replace the first one's `resolve`.
      answered = resolve;
      const call: ToMain = ['call', BARE_ID, 'settingsBus:getSettings', []];
      shellSend(`request j${JSON.stringify(call)}`);
    });
  async function time(work: () => Promise<unknown>) {
    const start = performance.now();
    await work();
    return performance.now() - start;
  }

  await fr.calls.makeFRprovider('test', []);
  await fr.calls.send('connectAsync', { address: '', port: '', config: {} });
  const operations: number[] = [];
  const pairs: number[] = [];
  for (let round = 0; round < 500; round++) {
    operations.push(await time(() => fr.calls.send('isOpenedShift')));
    pairs.push(await time(() => bareCall().then(bareCall)));
  }
  // 500 rounds give index 250. An odd number of rounds would give a fractional index and so
  // undefined.
  const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length / 2]!;
  return { operation: middle(operations), pair: middle(pairs) };
}

export default async function fiscal(): Promise<Figure[]> {
  const register = await startRegister();
  await untilWhole(register.page);
  // The compiler of this script names functions with a helper that the page doesn't have.
  await register.page.evaluate('globalThis.__name = (value) => value');
  const { operation, pair } = await register.page.evaluate(measureInPage);
  await register.stop();
  return [
    {
      name: 'an operation of the test register against two bare bus calls',
      measured: operation / pair,
      limit: LIMITS.fiscal.operation,
      unit: 'times',
    },
  ];
}
