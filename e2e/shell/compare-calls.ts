// Runs in the probe's page.
import type { BusClient } from '#bus/contract.ts';
import { onText, sendText } from '#shell/page/channel.ts';
import type { ProbeOperations } from './operations.ts';

type Call = (text: string) => Promise<unknown>;

const one = (call: Call) => call('Молоко 3,2 % 1 л');
const thousand = (call: Call) => Promise.all(Array.from({ length: 1000 }, () => one(call)));

/** The mean of the quicker half: whatever else the machine does only ever slows a call. */
function quickerHalf(times: number[]): number {
  const half = times.sort((a, b) => a - b).slice(0, times.length >> 1);
  return half.reduce((sum, time) => sum + time, 0) / half.length;
}

/** How long calls of the bus take for each millisecond of the raw channel below it. */
export async function compareCalls(client: BusClient<ProbeOperations>) {
  const waiting: ((text: string) => void)[] = [];
  onText('echo', (text) => waiting.shift()?.(text));
  const raw: Call = (text) =>
    new Promise((resolve) => {
      waiting.push(resolve);
      sendText('echo', text);
    });

  async function compare(rounds: number, run: (call: Call) => Promise<unknown>) {
    const measure = async (call: Call) => {
      const start = performance.now();
      await run(call);
      return performance.now() - start;
    };
    const times = { bus: [] as number[], raw: [] as number[] };
    for (let round = 0; round < rounds; round++) {
      times.bus.push(await measure(client.echo));
      times.raw.push(await measure(raw));
    }
    return quickerHalf(times.bus) / quickerHalf(times.raw);
  }
  return { atOnce: await compare(20, thousand), oneByOne: await compare(5000, one) };
}
