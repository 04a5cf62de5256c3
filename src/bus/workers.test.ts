/*
 * Runs the worker transports against real threads and processes. One suite runs for both kinds on
 * the echo fixture, with one worker per kind and a new client from each connect; its last case
 * ends that worker, so cases that need it alive must stand before it. The tests after the suite
 * start workers of their own.
 */
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { Handlers } from './contract.ts';
import { createBus, createBusClient } from './core.ts';
import { createUtilityProcessTransport, startWorkerProcess } from './main/worker-process.ts';
import { createThreadServer, createWorkerTransport } from './main/worker-thread.ts';
import type { HostOperations } from './worker/asking.fixture.ts';
import { ECHO_CHANNEL } from './worker/echo.fixture.ts';

const addressOf = (fixture: string) => new URL(`./worker/${fixture}.fixture.ts`, import.meta.url);
const entry = fileURLToPath(addressOf('echo'));
const withTypeScript = ['--import', 'tsx'];
/**
 * The evaluated code registers tsx inside the thread before it imports the fixture, which is
 * TypeScript.
 */
const startThread = (fixture: string) =>
  new Worker(
    `import('tsx/esm/api').then(({ register }) => (register(), import(${JSON.stringify(addressOf(fixture))})))`,
    { eval: true },
  );

describe.each([
  { kind: 'thread', subject: 'воркера', start: () => startThread('echo') },
  { kind: 'process', subject: 'процесса', start: () => startWorkerProcess(entry, [], withTypeScript) },
])('a worker $kind', ({ kind, subject, start }) => {
  let worker: Worker | ChildProcess;
  const connect = () =>
    createBusClient(
      ECHO_CHANNEL,
      worker instanceof Worker ? createWorkerTransport(worker) : createUtilityProcessTransport(worker),
    );
  beforeAll(() => {
    worker = start();
  });
  afterAll(() => void (worker instanceof Worker ? worker.terminate() : worker.kill()));

  it('answers overlapping calls, whatever their order, with values as they were', async () => {
    const client = connect();
    // With toStrictEqual an undefined field differs from a missing one, so a transport that passed
    // values through JSON would fail here.
    const value = { absent: undefined, none: null, list: [undefined, 1.5], bytes: new Uint8Array([0, 255]) };
    const settled: string[] = [];
    const late = client.echo(value, 300).finally(() => settled.push('late'));
    // A second client over the same worker: its answer must find its own call while the first
    // still waits out its 300 ms.
    const early = connect()
      .echo('early', 0)
      .finally(() => settled.push('early'));
    expect(await Promise.all([late, early])).toStrictEqual([value, 'early']);
    expect(settled).toEqual(['early', 'late']);
  });

  it('answers a failure as a record', async () => {
    const client = connect();
    expect(await client.fail('нет связи')).toEqual({ error: 'нет связи' });
    // The handler itself succeeds here; it is posting the function it returned that fails, and the
    // reason is sent in its place.
    expect(await client.unsendable()).toEqual({
      error: expect.stringMatching(`^Не удалось отправить ответ ${subject} через postMessage: .`),
    });
    // No handler has this name, so the lookup in the worker fails, and the text shows the whole
    // sub-channel.
    const misspelt = client as unknown as { ecko(): Promise<unknown> };
    expect(await misspelt.ecko()).toEqual({ error: 'Не найден обработчик для «echoWorkerBus:ecko»' });
  });

  it('hands valid metadata to a handler in a thread', async () => {
    const client = connect();
    // An identifier of 64 characters is the longest that normalizeCallMeta accepts; at 65 the
    // metadata is dropped and the call still runs. The process transport has no sendWithMeta, so
    // its handler answers null even at 64.
    const metaOf = (length: number) => client.meta.withMeta({ correlationId: 'x'.repeat(length) })();
    expect([await metaOf(64), await metaOf(65)]).toEqual([
      kind === 'thread' ? { correlationId: 'x'.repeat(64) } : null,
      null,
    ]);
  });

  it('fails the calls under way when it ends, and every later one', async () => {
    const client = connect();
    const failure = `Дочерний процесс завершился (код 3) до ответа на «echoWorkerBus:`;
    // The timer runs for a minute, so it is the worker's exit that settles this call.
    const waiting = client.echo('never', 60_000);
    const ending = client.end(3);
    await expect(waiting).rejects.toThrow(`${failure}echo»`);
    await expect(ending).rejects.toThrow(`${failure}end»`);
    // The new client gets the link of the earlier ones, which keeps the exit code, so the call
    // fails without being posted.
    await expect(connect().echo('late', 0)).rejects.toThrow(`${failure}echo»`);
  });
});

it('a thread calls the main process, and hears of a failure by its text', async () => {
  const answers = await new Promise((resolve) => {
    // The thread finishes the wait itself: its call to end resolves the promise with the answers.
    const host: Handlers<HostOperations> = {
      double: (value) => 2 * value,
      refuse: () => Promise.reject(new RangeError('нет места')),
      end: resolve,
    };
    createBus('hostBus', host, createThreadServer(startThread('asking'))).register();
  });
  expect(answers).toEqual([42, 'нет места']);
});

it('a worker process ends with its parent', async () => {
  const worker = startWorkerProcess(entry, [], withTypeScript);
  // An answer proves that the worker has registered its handlers, and with them its disconnect
  // listener, before the channel is cut.
  await createBusClient(ECHO_CHANNEL, createUtilityProcessTransport(worker)).meta();
  worker.disconnect();
  // Code 0 without a signal means that the worker left through its own process.exit.
  expect(await once(worker, 'exit')).toEqual([0, null]);
});

it('a worker process that could not start fails its calls', async () => {
  const { execPath } = process;
  process.execPath = '/nowhere/node';
  const worker = startWorkerProcess(entry);
  // fork has read the path by the time it returns, so it can be put back at once.
  process.execPath = execPath;
  const client = createBusClient(ECHO_CHANNEL, createUtilityProcessTransport(worker));
  await expect(client.meta()).rejects.toThrow('до ответа на «echoWorkerBus:meta»');
});
