/*
 * Tests the scales' controller and worker proxy, first with real child processes that run a
 * fixture in place of the driver, then with a driver held up by hand. The process tests cover
 * death, hanging and repeated resets; the last test covers wishes that overtake one another.
 * Started processes are kept in `started`, so that a test can kill one or check how it ended. The
 * host is shared between tests, while the database is made anew for each.
 */
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createProcessHost } from '#bus/main/process-host.ts';
import { startWorkerProcess } from '#bus/main/worker-process.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { db } from '#storage/main/database.ts';
import { DeviceSettingsDao } from '../settings-dao.ts';
import type { ScalesSettings } from './bus.ts';
import type { ScalesDriver } from './driver.ts';
import { ScalesController } from './main/controller.ts';
import { createScalesWorkerProxy } from './main/proxy.ts';
import { ScalesTestDriver } from './main/test-driver.ts';

const fixture = fileURLToPath(new URL('./worker/massa-k.fixture.ts', import.meta.url));
const started: ChildProcess[] = [];
const host = createProcessHost(() => {
  // The fixture is TypeScript, so Node needs the `tsx` loader to run it.
  const worker = startWorkerProcess(fixture, [], ['--import', 'tsx']);
  started.push(worker);
  return worker;
}, 'весов');

const settings = new DeviceSettingsDao<ScalesSettings>(dbBusClientMain, 'scales_settings');
beforeEach(() => {
  db.close();
  db.init(':memory:');
  db.exec(readFileSync('src/migrations/010-PW5715.sql', 'utf8'));
});
afterAll(async () => {
  // The last worker would otherwise outlive the tests.
  await host.reset();
  db.close();
});

const ports = (...names: string[]) => names.map((name) => ({ [name]: name }));

test('the next weight comes whatever became of the process', async () => {
  // A busy machine takes its time to start a process.
  const limits = { connect: 60_000, getWeight: 60_000, closeConnection: 60_000 };
  const controller = new ScalesController(() => createScalesWorkerProxy(host, limits), settings);
  controller.create('massa-k');
  // The first two ports fail and COM3 answers, so COM9 is not needed. Each failure also ends the
  // worker, so this search runs through several processes.
  const found = await controller.findVendorDriver(ports('COM1', 'COM5', 'COM3', 'COM9'));
  expect(found).toEqual({ name: 'Масса-К', port: 'COM3', vendor: 'massa-k', version: '1.0', firmware: '' });
  // The controller does not store what it finds; without this record the reconnection below would
  // answer `null`.
  await settings.write(found!);
  expect(await controller.getWeight()).toBe('0.353');

  const killed = started.at(-1)!;
  killed.kill('SIGKILL');
  // Waiting for the exit makes sure that the next call gets a new process and not the dying one.
  await once(killed, 'exit');
  // The controller still has its driver, so this refusal comes through the proxy: the new process
  // knows of no connection.
  await expect(controller.getWeight()).rejects.toThrow('Весы не подключены');
  expect(await controller.reconnectScales()).toEqual(found);
  expect(await controller.getWeight()).toBe('0.353');
  // A child process that still runs has neither an exit code nor a signal. Just one may remain,
  // the newest.
  const running = started.filter(({ exitCode, signalCode }) => exitCode === null && signalCode === null);
  expect(running).toEqual([started.at(-1)]);
});

test('a driver that hangs ends with its process, and no other does', async () => {
  const limits = { connect: 2000, getWeight: 2000, closeConnection: 2000 };
  const scales = createScalesWorkerProxy(host, limits);
  // The fixture never answers on COM4, so the limit of 2000 ms ends the call.
  await expect(scales.connect('COM4')).rejects.toThrow('Таймаут вызова весов «connect»');
  const hanging = started.at(-1)!;
  expect(hanging.signalCode).toBe('SIGTERM');
  const next = await host.getWorker();
  // A call of the old process fails late.
  await host.reset(hanging);
  // The reset named the old worker, so the new one must be left running.
  expect(await host.getWorker()).toBe(next);
  // Two resets of the same worker at once must both settle.
  await Promise.all([host.reset(next), host.reset(next)]);
  expect(next.signalCode).toBe('SIGTERM');
});

/**
 * A driver whose connection waits until the test lets it go. `entered` tells that a connection has
 * begun, `release` completes it, and the port `dead` fails at once without touching either.
 */
class SlowScales extends ScalesTestDriver {
  readonly tried: string[] = [];
  closed = 0;
  release = () => {};
  readonly entered: Promise<void>;
  #enter = () => {};

  constructor() {
    super();
    this.entered = new Promise((resolve) => {
      this.#enter = resolve;
    });
  }

  override async connect(port: string) {
    this.tried.push(port);
    if (port === 'dead') throw new Error('порт молчит');
    // Resolving first does no harm: whoever awaits `entered` continues only after `release` has
    // been set in the same run.
    this.#enter();
    await new Promise<void>((resolve) => {
      this.release = resolve;
    });
    return super.connect(port);
  }

  override async closeConnection() {
    this.closed++;
  }
}

test('a search that is overtaken by a close leaves nothing connected', async () => {
  const made: SlowScales[] = [];
  // Any vendor but `slow` gives nothing, which leads to the error expected from `create('none')`.
  const controller = new ScalesController((vendor) => {
    const driver = vendor === 'slow' ? new SlowScales() : undefined;
    if (driver) made.push(driver);
    return driver as ScalesDriver | undefined;
  }, settings);
  await expect(controller.findVendorDriver([])).rejects.toThrow('Провайдер не найден');
  expect(() => controller.create('none')).toThrow('Драйвер не найден');
  controller.create('slow');
  await expect(controller.findVendorDriver([])).rejects.toThrow('Не найдено ни одного COM-порта');
  await expect(controller.findVendorDriver(ports('dead'))).rejects.toThrow('порт молчит');
  // Not used by the search that follows; the reconnections further down read it.
  await settings.write({ port: 'alive', vendor: 'slow' });

  const search = controller.findVendorDriver(ports('dead', 'alive', 'never'));
  const [driver] = made;
  // Makes sure the close arrives while `connect('alive')` is under way, and not before the search
  // has begun.
  await driver!.entered;
  const closing = controller.closeConnect(false);
  driver!.release();
  // The connection succeeds only after the close was asked for, so the search answers `null` and
  // goes no further than `alive`. One closing, not two, shows that the search left it to
  // `closeConnect`. The first `dead` in the list is from the earlier failed search on the same
  // driver.
  expect([await search, await closing, driver!.closed, driver!.tried]).toEqual([
    null,
    undefined,
    1,
    ['dead', 'dead', 'alive'],
  ]);
  await expect(controller.getWeight()).rejects.toThrow('Весы не подключены');

  // Of two reconnections the later one counts.
  const first = controller.reconnectScales();
  const second = controller.reconnectScales();
  expect(await first).toBeNull();
  // The first driver came from `create`, so two in all mean that only the later reconnection made
  // one.
  await expect.poll(() => made.length).toBe(2);
  await made[1]!.entered;
  made[1]!.release();
  expect(await second).toMatchObject({ port: 'alive' });
  expect(await controller.getWeight()).toBe('0.353');
  await controller.closeConnect(true);
  // With the record deleted there is nothing to reconnect to, hence the final `null`.
  expect([made[1]!.closed, await settings.get(), await controller.reconnectScales()]).toEqual([1, undefined, null]);
});
