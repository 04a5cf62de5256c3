/*
 * Makes the database write fail and checks that `whileWaiting` logs the failure while the work is
 * still running, then returns the work's answer.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { addLogOutput } from '#shared/logger/logger.ts';
import { whileWaiting } from './waiting-codes.ts';

const run = vi.hoisted(() => vi.fn(() => Promise.reject(new Error('disk I/O error'))));
vi.mock('#storage/page/client.ts', () => ({ dbBusClient: { run } }));

it('tells at once that a waiting code could not be written down, and still does its work', async () => {
  const log: string[] = [];
  onTestFinished(addLogOutput(({ message }) => log.push(message)));
  const answer = await whileWaiting('4600000000017', async () => {
    await vi.waitFor(() => expect(log).toEqual(['Товар для следующего чека не записан']));
    return 'taken';
  });
  // The one `run` call is the INSERT: after its failure no DELETE is sent.
  expect([answer, log.length, run.mock.calls.length]).toEqual(['taken', 1, 1]);
});
