/*
 * Exercises the shift manager against a real test register and a real test database, and checks
 * that the two, and the documents written for the service, agree on cash and shifts. Register and
 * database form a world that outlives any one manager, so starting a second manager over the same
 * world plays a restart of the program. Most scenarios put a wrapper around the register's `send`
 * that refuses, loses or alters single answers, then compare the drawer, the figures and the shift
 * number with sums that can be worked out by hand. Amounts are in kopecks inside the program,
 * while the register takes and tells them as decimal strings.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { DeviceNotFound, OutOfPaperException } from '#fiscal/errors.ts';
import { eposError } from '#fiscal/page/epos/errors.ts';
import { fiscalOperations } from '#fiscal/worker/operations.ts';
import { FRProvider, vendorSwitch } from '#fiscal/worker/registry.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { kopecks, toKopecks } from '#shared/domain/money.ts';
import { PayType } from '#shared/domain/receipt-rules.ts';
import { cashProceeds } from '#shared/domain/shift-figures.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { delay } from '#shared/utils/retry.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import type { CoreDatabase } from '../../journal/database.ts';
import { createJournal } from '../../journal/journal.ts';
import { keepNumber, removeOperation, saveOperation } from '../../journal/operations.ts';
import type { Payment, Sale } from '../../journal/sale.ts';
import { nextPlace } from '../place.ts';
import type { SendToRegister } from '../register/fr-driver-manager.ts';
import { createShiftManager, type ShiftEdges, type ShiftManager } from './shift-manager.ts';

/**
 * Shared by the registers of the whole run and deleted once after the last test, so a test may
 * start a second manager without losing what the first one has printed.
 */
const folder = mkdtempSync(join(tmpdir(), 'shift-'));
afterAll(() => rmSync(folder, { recursive: true }));
/**
 * Counted up for each register, so that two registers in one test, such as a spare beside the
 * first, don't write to the same paper.
 */
let papers = 0;

/** A test register of its own, which outlives the program. */
async function openRegister() {
  const registry = new FRProvider();
  const makeFRprovider = vendorSwitch(registry, { testRegisterPaper: join(folder, `${++papers}.txt`) });
  const table = fiscalOperations({ registry, makeFRprovider, getCOMPortList: async () => [] });
  // The vendor has to be chosen before connecting: the operations table shares its registry with
  // this maker.
  makeFRprovider({ vendorType: 'test', libpaths: [], isESPPIoTEnabled: false });
  await table.connectAsync({ address: '', port: '', config: {} });
  // Looks the operation up by its name. `'memstate'` in the cast only gives the compiler some
  // valid key; the name passed in decides what runs.
  const send = async (name: string, ...payload: unknown[]) =>
    (table[name as 'memstate'] as (...payload: unknown[]) => unknown)(...payload);
  return send as unknown as SendToRegister;
}

/**
 * What remains when the program ends. Tests that play a restart keep the world and replace the
 * manager.
 */
type World = { database: CoreDatabase & Disposable; send: SendToRegister };
const openWorld = async (): Promise<World> => ({ database: openTestDatabase(), send: await openRegister() });

/**
 * Builds a new journal and manager each time, so nothing held in memory passes from one start to
 * the next. `edges` is spread last and replaces the defaults one by one.
 */
const start = (world: World, edges: Partial<ShiftEdges> = {}) =>
  createShiftManager({
    journal: createJournal(world.database),
    register: { isNeeded: () => true, send: world.send },
    getCashier: () => ({ id: 'M_00000000-0000-4000-8000-000000000001_Cashier', uid: 'anna', lastName: 'Соколова' }),
    reconcile: async () => {},
    // Rejects instead of answering, so a scenario in which the register can be asked fails as soon
    // as the cashier is bothered.
    askCashier: () => Promise.reject(new Error('The register knows it')),
    askSum: async () => kopecks(0),
    tellFailure() {},
    tell: () => () => {},
    onDrawer() {},
    removeDeferred: async () => [],
    onClosed: async () => {},
    ...edges,
  });

/** Register, database and the documents for the service tell the same story. */
async function expectAgreement({ database, send }: World) {
  // A manager of its own reads the state back from the database. What the tested manager merely
  // holds in memory doesn't count here.
  const manager = await start({ database, send });
  const documents = (await database.all('SELECT type, obj FROM documents ORDER BY rowid', [])) as {
    type: string;
    obj: string;
  }[];
  // Adds up the documents of one path. After `work` the cash-in documents give 100 000 + 50 010 =
  // 150 010 and the cash-out ones 20 005 + 30 000 = 50 005; the difference, 100 005, must be what
  // the register counts.
  const sumOf = (path: string) =>
    documents.filter(({ type }) => type === path).reduce((total, { obj }) => total + JSON.parse(obj).sum, 0);
  const inRegister = toKopecks((await send('memstate')).cashInDrawer!);
  expect(manager.store.state.drawer).toBe(inRegister);
  expect(sumOf(ServicePath.cashIn) - sumOf(ServicePath.cashOut)).toBe(inRegister);
  expect(manager.isOpen()).toBe(await send('isOpenedShift'));
  const count = (path: string) => documents.filter(({ type }) => type === path).length;
  // `Number` turns the open flag into 1 or 0. A shift announced twice, or closed without its
  // document, therefore shows up as a difference of one.
  expect(count(ServicePath.openShift) - count(ServicePath.closeShift)).toBe(Number(manager.isOpen()));
  // An operation still marked open would mean that its outcome was never decided, even if the sums
  // happened to match.
  expect(await database.all("SELECT id FROM operation WHERE state = 'open'", [])).toEqual([]);
}

/** A whole shift, as long as the program lives. */
async function work(manager: Awaited<ReturnType<typeof start>>) {
  // The drawer runs 100 000, 150 010, 130 005 and, after the payout at the close, 100 005. The
  // four sums differ, so a message or a slip can be traced to one movement by its amount.
  await manager.open(kopecks(100_000));
  await manager.moveCash('cash-in', kopecks(50_010), 'Размен');
  await manager.moveCash('cash-out', kopecks(20_005), 'Курьер');
  await manager.close(kopecks(30_000));
}

/** The same edges, until the program ends at one call, before its work is done or right after it. */
function mortal({ database, send }: World, last: number, isDone: boolean) {
  // One counter for database batches and register commands together, so `last` can fall on either
  // kind and on the gap between them.
  let calls = 0;
  const end = new Error('The program has ended');
  const live = async <Answer>(call: () => Promise<Answer>): Promise<Answer> => {
    // Later calls fail too. Without this, error handling that runs after the end could still write
    // to the database or reach the register, which a dead program can't do.
    if (++calls > last) throw end;
    if (calls < last) return call();
    // The work is done but its answer is lost, the case that can't be told from a failure by the
    // error alone.
    if (isDone) await call();
    throw end;
  };
  return {
    edges: {
      journal: createJournal({ ...database, batch: (statements) => live(() => database.batch(statements)) }),
      register: {
        isNeeded: () => true,
        send: ((...call: Parameters<SendToRegister>) =>
          live(() => (send as (...call: unknown[]) => Promise<unknown>)(...call))) as SendToRegister,
      },
    } satisfies Partial<ShiftEdges>,
    // Stays false when the whole work took fewer than `last` calls. The loop that raises `last`
    // takes this as the sign that each possible point has been tried.
    hasEnded: () => calls >= last,
  };
}

describe('the end of the program', () => {
  // A register that tells nothing of its drawer leaves it to the cashier, who sees the paper.
  it.each([true, false])(
    'leaves drawer, register and service in agreement, wherever it comes (drawer told: %s)',
    async (isTold) => {
      // Collected over all rounds, because a single ending brings about some of the messages at
      // most.
      const heard = new Set<string>();
      let hasEnded = true;
      // Moves the end one call further each round and tries it before and after that call's work.
      // `hasEnded` starts as true to let the first round in; the last round is one that `work`
      // survives whole, so the undisturbed run is checked as well.
      for (let last = 1; hasEnded; last++) {
        for (const isDone of [false, true]) {
          // A new register and database for each ending, or the traces of the previous one would
          // spoil the sums. `using` closes the database when the round is over.
          const world = await openWorld();
          using _ = world.database;
          const send = (async (name, ...payload) => {
            const answer = await (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
            return name === 'memstate' && !isTold ? { ...answer, cashInDrawer: undefined } : answer;
          }) as SendToRegister;
          // The manager gets the register that may hide its count, whereas `expectAgreement` gets
          // the plain `world`, since it needs `cashInDrawer` to compare with.
          const told = { ...world, send };
          const askCashier: ShiftEdges['askCashier'] = async ({ title }) => {
            // Plays an honest cashier who looks at the last slip. From a title with `500,10` it
            // looks for `=500.10` at the end of a line, and it also demands the word for a cash
            // movement, so another kind of paper with an equal sum isn't taken for the slip.
            const paper = (await world.send('sendLogs', {})).at(-1)!;
            const [sum = ''] = /[\d\s]+,\d\d/.exec(title)!;
            return paper.includes(`=${sum.replace(/\s/g, '').replace(',', '.')}\n`) && /ВНЕСЕНИЕ|ВЫПЛАТА/.test(paper);
          };
          const life = mortal(told, last, isDone);
          // The failure is swallowed because the end of the program is expected to surface
          // somewhere in `work`. `start` is awaited before that, outside the catch, so a failure
          // while starting still breaks the test.
          await work(await start(told, { ...life.edges, askCashier })).catch(() => {});
          hasEnded = life.hasEnded();

          const tell = (text: string) => {
            heard.add(text);
            return () => {};
          };
          // The restart: same database and register, this time with no limit on calls. `settle`
          // has to run before the comparison, as the operation cut off may still be undecided.
          const again = await start(told, { askCashier, tell });
          await again.settle();
          await expectAgreement(world);
          // The change that was put in for a shift isn't forgotten.
          const moves = await world.database.all("SELECT 1 FROM operation WHERE kind = 'cash-in'", []);
          // Either both exist or neither does. An ending before anything was written leaves no
          // shift and no cash-in; a shift without its change, or the reverse, would be half a
          // story.
          expect(moves.length > 0).toBe(again.store.state.shift !== undefined);
          // Agreement alone isn't enough; the recovered state must also be one that a shift can be
          // closed from.
          await again.close(kopecks(0));
          await expectAgreement(world);
        }
      }
      // Whoever had entered the sum knows whether to do so again.
      const ends = [
        ['Внесение 500,10', 'о'],
        ['Выплата 200,05', 'а'],
      ].flatMap(([move, end]) => [`${move} проведен${end}. Второй`, `${move} не проведен${end}. Введите`]);
      expect([...heard].toSorted()).toEqual(ends.toSorted().map((text) => expect.stringContaining(text)));
    },
  );
});

it('believes the register, not the answer', async () => {
  for (const isDone of [false, true]) {
    for (const silent of ['ensureShift', 'cash', 'printZ']) {
      const world = await openWorld();
      using _ = world.database;
      const send = (async (name, ...payload) => {
        const call = () => (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
        if (name !== silent) return call();
        // The command is carried out or not, but the caller sees the same error either way. What
        // the manager reports must therefore come from asking the register afterwards.
        if (isDone) await call();
        throw DeviceNotFound;
      }) as SendToRegister;
      // Turns success and failure into plain values, so one assertion covers both: `'done'` where
      // the register did the work, the original error where it didn't.
      const outcome = await work(await start(world, { register: { isNeeded: () => true, send } })).then(
        () => 'done',
        (failure) => failure,
      );
      expect(outcome).toBe(isDone ? 'done' : DeviceNotFound);
      await expectAgreement(world);
    }
  }
});

it.each([0, 1])(
  'books the change for a new shift once, whoever enters it again (refusals by then: %i)',
  async (left) => {
    const world = await openWorld();
    using _ = world.database;
    // Counting down from infinity leaves infinity, so each cash command is refused until a finite
    // number is set below.
    let refusals = Number.POSITIVE_INFINITY;
    const send = vi.fn(async (name: string, ...payload: unknown[]) => {
      // The count is used up by cash commands alone, because the right side isn't evaluated for
      // other names. With 1 left, the first is refused and the second goes through.
      if (name === 'cash' && refusals-- > 0) throw OutOfPaperException;
      return (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
    });
    const tellFailure = vi.fn();
    const tell = vi.fn(() => () => {});
    const manager = await start(world, {
      register: { isNeeded: () => true, send: send as unknown as SendToRegister },
      tellFailure,
      tell,
    });
    await manager.open(kopecks(30_000));
    await manager.settle();
    // Forgets the attempts made at the opening, so the next check sees just what `ready` sends: no
    // new try at the cash that was refused.
    send.mockClear();
    await manager.ready(true);
    expect(send).not.toHaveBeenCalledWith('cash', expect.anything());
    // The shift is open although its change isn't booked; lack of paper for the slip doesn't undo
    // the opening, and the drawer stays at 0 until the register has taken the money.
    expect([manager.isOpen(), manager.store.state.drawer]).toEqual([true, 0]);
    // Not with each sale anew.
    expect(tellFailure.mock.calls).toEqual([
      [OutOfPaperException, expect.stringContaining('Внесение 300,00 касса запишет сама')],
    ]);
    refusals = left;
    // The same sum as the pending change. With no refusal left it is booked at once and told; with
    // one left it is refused again, reported, and booked by `settle` afterwards. The drawer ends
    // at 30 000 both times, not 60 000.
    await manager.moveCash('cash-in', kopecks(30_000), 'Размен');
    // Whoever enters it hears why nothing has come of that.
    expect(tellFailure).toHaveBeenCalledTimes(1 + left);
    // Or that it is booked: he may have put in as much once more.
    expect(tell).toHaveBeenCalledTimes(1 - left);
    await manager.settle();
    expect(manager.store.state.drawer).toBe(30_000);
    await expectAgreement(world);
  },
);

it('says at the close that the change for the shift was never booked, until it is entered for the next one', async () => {
  const world = await openWorld();
  using _ = world.database;
  let hasPaper = false;
  const send = (async (name, ...payload) => {
    if (name === 'cash' && !hasPaper) throw OutOfPaperException;
    return (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
  }) as SendToRegister;
  // `tell` hands back a function that withdraws the message, so this spy shows when the notice
  // disappears.
  const takeBack = vi.fn();
  const tell = vi.fn(() => takeBack);
  const manager = await start({ ...world, send }, { tell });
  await manager.open(kopecks(30_000));
  await manager.close(kopecks(0));
  expect(tell.mock.calls).toEqual([[expect.stringContaining('Внесение 300,00 не проведено. Введите'), true]]);
  hasPaper = true;
  // Paper alone doesn't withdraw the notice; it stands until the change is entered again.
  expect(takeBack).not.toHaveBeenCalled();
  await manager.open(kopecks(30_000));
  expect(takeBack).toHaveBeenCalledOnce();
  // 30 000 and not 60 000: the change that was refused in the first shift isn't booked late on top
  // of the new one.
  expect(manager.store.state.drawer).toBe(30_000);
  await expectAgreement(world);
});

it.each(['cash-in', 'cash-out'] as const)('books cash once that is entered again, its end unseen: %s', async (kind) => {
  for (const isDone of [true, false]) {
    const world = await openWorld();
    using _ = world.database;
    // Goes from whole to broken within one cash command. While it is broken every command fails,
    // `memstate` included, so the manager can't find out at once whether the cash was booked.
    let line: 'whole' | 'breaks' | 'broken' = 'whole';
    const send = (async (name, ...payload) => {
      const call = () => (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
      if (line === 'breaks' && name === 'cash') {
        if (isDone) await call();
        line = 'broken';
      }
      if (line === 'broken') throw DeviceNotFound;
      return call();
    }) as SendToRegister;
    const manager = await start({ ...world, send });
    await manager.open(kopecks(30_000));
    const move = () => manager.moveCash(kind, kopecks(5000), 'Размен');
    // An equal movement that succeeded earlier. It makes sure that the later entry is matched with
    // the unfinished one and not with this one.
    await move();
    line = 'breaks';
    await expect(move()).rejects.toBe(DeviceNotFound);
    line = 'whole';
    await move();
    // Three entries, two bookings. For cash-in that gives 30 000 + 5000 + 5000 = 40 000, for
    // cash-out 5000 + 5000 = 10 000, whether or not the register had done the interrupted command.
    expect(manager.store.state.figures[kind].total).toBe(kind === 'cash-in' ? 40_000 : 10_000);
    await expectAgreement(world);
  }
});

it('asks for cash that was not put in until some is, whatever is taken out meanwhile', async () => {
  const world = await openWorld();
  using _ = world.database;
  const journal = createJournal(world.database);
  const takeBack = vi.fn();
  const manager = await start(world, { journal, tell: () => takeBack });
  await manager.open(kopecks(30_000));
  // Saves the movement through a second journal, as that one isn't spied on, and then fails. The
  // database knows of the cash-in while the register has not been asked, which is how an ending
  // between the two steps looks.
  vi.spyOn(journal, 'note').mockImplementationOnce(async (move) => {
    await createJournal(world.database).note(move);
    throw new Error('The program has ended');
  });
  await expect(manager.moveCash('cash-in', kopecks(5000), 'Размен')).rejects.toThrow('ended');
  // A payout doesn't answer the question about the cash-in, so its notice must survive this. The
  // cash-in entered after it withdraws the notice.
  await manager.moveCash('cash-out', kopecks(1000), 'Курьер');
  expect(takeBack).not.toHaveBeenCalled();
  await manager.moveCash('cash-in', kopecks(5000), 'Размен');
  expect(takeBack).toHaveBeenCalledOnce();
});

it('pays out once for a close that takes two attempts, unless the cashier takes more', async () => {
  const world = await openWorld();
  using _ = world.database;
  let hasPaper = false;
  const send = (async (name, ...payload) => {
    if (name === 'printZ' && !hasPaper) throw OutOfPaperException;
    return (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
  }) as SendToRegister;
  // The answer to whether the payout already made is the one meant. False pays out again, true
  // goes on with what has been taken.
  let isMeant = false;
  const manager = await start({ ...world, send }, { askCashier: async () => isMeant });
  await manager.open(kopecks(100_000));
  const close = () => manager.close(kopecks(30_000));
  await expect(close()).rejects.toBe(OutOfPaperException);
  await expect(close()).rejects.toBe(OutOfPaperException);
  // Two attempts that each took 30 000, as the cashier denied that the first was meant: 100 000 −
  // 60 000 = 40 000. The third attempt below is answered with true and leaves the drawer at 40
  // 000.
  expect(manager.store.state).toMatchObject({ drawer: 40_000, paidOut: 60_000 });
  [isMeant, hasPaper] = [true, true];
  await close();
  expect([manager.isOpen(), manager.store.state.drawer]).toEqual([false, 40_000]);
  await expectAgreement(world);
});

it.each(['this version', 'an older version'])(
  'knows the payout of a close that %s has begun, also in another language',
  async (version) => {
    const world = await openWorld();
    using _database = world.database;
    const send = (async (name, ...payload) => {
      if (name === 'printZ') throw OutOfPaperException;
      return (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
    }) as SendToRegister;
    const morning = await start({ ...world, send });
    await morning.open(kopecks(100_000));
    await expect(morning.close(kopecks(30_000))).rejects.toBe(OutOfPaperException);
    // It has kept only the comment.
    const forget = "UPDATE operation SET obj = json_remove(obj, '$.purpose')";
    // Removes the field from each operation, which leaves the manager the comment as its clue to
    // what the payout was for. That comment was written in Russian, and the language changes
    // before it is read.
    if (version === 'an older version') await world.database.run(forget, []);
    updateAppLanguage('uz');
    // Registered at once, so the language goes back even when an assertion fails; other tests
    // compare Russian texts.
    onTestFinished(() => updateAppLanguage('ru'));
    const askCashier = vi.fn(async () => true);
    const evening = await start(world, { askCashier });
    expect(evening.store.state.paidOut).toBe(30_000);
    await evening.close(kopecks(30_000));
    // One question and no second payout: 100 000 − 30 000 = 70 000.
    expect([askCashier.mock.calls.length, evening.store.state.drawer]).toEqual([1, 70_000]);
  },
);

it.each([
  { command: 'cash', isDone: false, left: { number: 1, paidOut: 0, payout: 30_000 } },
  { command: 'cash', isDone: true, left: { number: 1, paidOut: 30_000, payout: 0 } },
  { command: 'printZ', isDone: false, left: { number: 1, paidOut: 30_000, payout: 0 } },
  { command: 'printZ', isDone: true, left: undefined },
])('knows what is left of a close when the program ends at $command (done: $isDone)', async (end) => {
  const world = await openWorld();
  using _ = world.database;
  await (await start(world)).open(kopecks(100_000));
  const lastCall = vi.fn();
  const send = (async (name, ...payload) => {
    const work = () => (world.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
    if (name !== end.command) return work();
    if (end.isDone) await work();
    lastCall();
    // Never settles, so nothing after this call runs. An error would set off the manager's own
    // error handling, which a program that has ended doesn't get to do.
    return new Promise(() => {});
  }) as SendToRegister;
  // Not awaited, since this close can't finish. The wait for `lastCall` ensures that the chosen
  // command has been reached before the second manager starts.
  void (await start({ ...world, send })).close(kopecks(30_000));
  await vi.waitFor(() => expect(lastCall).toHaveBeenCalled());

  const manager = await start(world);
  await manager.settle();
  // `payout` is what is still to be taken and `paidOut` what has been. Ended before the cash
  // command it is 0 paid and 30 000 to go, after it the reverse; once the Z report is printed, no
  // close is left over.
  expect(await manager.cutOffClose()).toEqual(end.left);
  // Drops the rest of the close but not the money already moved, which the agreement check below
  // still has to find.
  await manager.forgetClose();
  expect(await manager.cutOffClose()).toBeUndefined();
  await expectAgreement(world);
});

it('asks for cash whose register was replaced, however much lies in the other drawer', async () => {
  const world = await openWorld();
  using _ = world.database;
  let isReplaced = false;
  const send = (async (name, ...payload) => {
    const answer = await (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
    // Set after the first register has booked the cash, so the command is done but its answer is
    // lost. From then on `memstate` tells another `fnNumber` and an empty drawer.
    if (name === 'cash') isReplaced = true;
    if (!isReplaced) return answer;
    if (name !== 'memstate') throw DeviceNotFound;
    return { ...answer, cashInDrawer: '0.00', fiscalParams: { fnNumber: 'another' } };
  }) as SendToRegister;
  const askCashier = vi.fn(async () => true);
  const manager = await start({ ...world, send }, { askCashier });
  await manager.open(kopecks(50_000));
  // The 0.00 belongs to the other register and proves nothing about this cash. The cashier
  // decides, and his yes brings the drawer to 50 000.
  expect(askCashier).toHaveBeenCalledOnce();
  expect(manager.store.state.drawer).toBe(50_000);
});

it('judges no command that is still under way', async () => {
  const world = await openWorld();
  using _ = world.database;
  const others: Promise<unknown>[] = [];
  const reconcile = async () => {
    // The start of the program settles too, while the cashier is already at work.
    if (others.length === 0) others.push(manager.settle(), manager.close(kopecks(0)));
    // Holds the comparison open long enough for the other two calls to overlap with it.
    await new Promise((resolve) => setTimeout(resolve, 50));
  };
  const manager = await start(world, { reconcile });
  await work(manager);
  await Promise.all(others);
  await expectAgreement(world);
});

it('pays out no more than lies in a drawer that no register counts', async () => {
  const world = await openWorld();
  using _ = world.database;
  const journal = createJournal(world.database);
  const readAll = vi.spyOn(journal, 'bookedSince');
  // With no register needed, the drawer is worked out from the journal, and no count from outside
  // could correct an overdraft.
  const manager = await start(world, { journal, register: { isNeeded: () => false, send: world.send } });
  await manager.open(kopecks(10_000));
  // One kopeck over the limit is refused, and exactly the limit passes and leaves 0.
  await expect(manager.moveCash('cash-out', kopecks(10_001), 'Курьер')).rejects.toThrow('в кассе только 100,00');
  await manager.moveCash('cash-out', kopecks(10_000), 'Курьер');
  expect(manager.store.state.drawer).toBe(0);
  // The spied method has no work to do where no register tells a drawer, so it must not be called.
  expect(readAll).not.toHaveBeenCalled();
});

it('counts what another account has moved at the same register, and no sale without a receipt', async () => {
  const first = await openWorld();
  using _ = first.database;
  // A second account: a database of its own, but the same `send` and thus the same drawer.
  const second = { ...first, database: openTestDatabase() };
  using __ = second.database;
  const journal = createJournal(first.database);
  const [mine, other] = [await start(first, { journal }), await start(second)];
  await mine.open(kopecks(10_000));
  await mine.countDrawer();
  await other.open(kopecks(5000));
  expect(other.store.state.drawer).toBe(15_000);
  const sale = {
    kind: 'sale',
    state: 'done',
    at: 1,
    noncash: kopecks(0),
    shiftId: mine.store.state.shift!.id,
  } as const;
  // Has no receipt, so the register can't know of these 700. They come on top of its 15 000
  // instead of being taken for a difference that others have caused.
  await journal.commit(saveOperation({ ...sale, id: 'unprinted', cash: kopecks(700), obj: { receipts: [] } }));
  await mine.countDrawer();
  expect(mine.store.state.drawer).toBe(15_700);
  await mine.moveCash('cash-out', kopecks(15_000), 'Банк');
  // The first account is counted twice, to show that a further count adds nothing. Its drawer is
  // 10 000 + 700 + 5000 from the other − 15 000 = 700; the second sees 10 000 found + 5000 − 15
  // 000 = 0.
  for (const manager of [mine, other, mine]) await manager.countDrawer();
  expect([mine, other].map(({ store: { state } }) => [state.drawer, state.cashOfOthers])).toEqual([
    [700, 5000],
    [0, -15_000],
  ]);
});

it('counts in no shift what another account has moved between two', async () => {
  const first = await openWorld();
  using _ = first.database;
  const second = { ...first, database: openTestDatabase() };
  using __ = second.database;
  const [mine, other] = [await start(first), await start(second)];
  await mine.open(kopecks(10_000));
  await mine.close(kopecks(0));
  await other.open();
  await other.moveCash('cash-out', kopecks(4000), 'Хлеб');
  await mine.countDrawer();
  const { state } = mine.store;
  // The ended shift keeps the 10 000 it closed with, while the drawer follows the register to
  // 6000. No shift was open here, so the 4000 are nobody's movement within one.
  expect(state).toMatchObject({ shift: { drawer: 10_000 }, drawer: 6000, cashOfOthers: 0 });
  await other.close(kopecks(1000));
  await mine.open(kopecks(500));
  // The other takes 1000 at its close, leaving 5000, and 500 of change makes 5500. What happened
  // between the shifts is part of the opening balance.
  expect(mine.store.state).toMatchObject({ drawer: 5500, cashOfOthers: 0 });
});

it('ends a shift that another account has closed with what lies in the drawer by now, also while a sale waits for it', async () => {
  const first = await openWorld();
  using _ = first.database;
  const second = { ...first, database: openTestDatabase() };
  using __ = second.database;
  const journal = createJournal(first.database);
  const [mine, other] = [await start(first, { journal }), await start(second)];
  await mine.open(kopecks(10_000));
  const sale = {
    id: 'waiting',
    kind: 'sale',
    at: 1,
    noncash: kopecks(0),
    shiftId: mine.store.state.shift!.id,
  } as const;
  const receiptIn = (kind: string) => ({ receipts: [{ state: { kind } }] });
  // An open sale that belongs to the shift about to be ended and whose receipt is just planned. It
  // must not hold up the close, nor count as cash yet.
  await journal.note({ ...sale, state: 'open', cash: kopecks(0), obj: receiptIn('planned') });
  await other.open();
  await other.close(kopecks(4000));
  const ended = mine.store.state.shift!.id;
  const shiftId = await mine.ready(true);
  // The 4000 taken by the other account are charged to the shift that ended, and the new one
  // begins with none of others' cash.
  expect(await journal.cashOfOthers(ended)).toBe(-4000);
  expect(mine.store.state).toMatchObject({ drawer: 6000, cashOfOthers: 0 });
  const closed = "SELECT obj ->> '$.cashSum' AS sum FROM documents WHERE type = ?";
  expect(await first.database.all(closed, [ServicePath.closeShift])).toEqual([{ sum: 6000 }]);

  // Its cash comes only now, and is nobody else's.
  await journal.note({ ...sale, shiftId, state: 'open', cash: kopecks(0), obj: receiptIn('printing') });
  await first.send('cash', { cash: { value: '7.00', cashier: { name: 'Олег' }, isOutcome: false } });
  // Counted while the register has the 7.00 but the journal still shows the sale open with 0 cash.
  // Taking the difference for others' cash at this moment would leave a wrong 700 after the
  // commit: the end must be 6700 and 0.
  await mine.countDrawer();
  await journal.commit(
    saveOperation({ ...sale, shiftId, state: 'done', cash: kopecks(700), obj: receiptIn('printed') }),
  );
  await mine.countDrawer();
  expect(mine.store.state).toMatchObject({ drawer: 6700, cashOfOthers: 0 });
});

it('keeps cash that was moved while no register was connected', async () => {
  const world = await openWorld();
  using _ = world.database;
  let isConnected = true;
  const manager = await start(world, { register: { isNeeded: () => isConnected, send: world.send } });
  await manager.open(kopecks(10_000));
  await manager.countDrawer();
  isConnected = false;
  await manager.moveCash('cash-in', kopecks(5000), 'Размен');
  isConnected = true;
  // The register still says 100.00 because it never saw the 5000. The second count shows that the
  // difference isn't merely tolerated once and then dropped.
  for (let count = 0; count < 2; count++) await manager.countDrawer();
  expect(manager.store.state.drawer).toBe(15_000);
});

it.each([true, false])(
  'goes on with the cash when a register comes back (drawer of the spare told: %s)',
  async (isTold) => {
    const world = await openWorld();
    using _ = world.database;
    const spare = await openRegister();
    let isBroken = false;
    let isSilent = false;
    const send = (async (name, ...payload) => {
      const answer = await ((isBroken ? spare : world.send) as (...call: unknown[]) => Promise<object>)(
        name,
        ...payload,
      );
      // Works for one command: the cash is already booked when the error is thrown, so a blind
      // repeat would book it twice.
      if (name === 'cash' && isSilent) {
        isSilent = false;
        throw DeviceNotFound;
      }
      if (!isBroken || name !== 'memstate') return answer;
      return { ...answer, fiscalParams: { fnNumber: 'spare' }, ...(!isTold && { cashInDrawer: undefined }) };
    }) as SendToRegister;
    const journal = createJournal(world.database);
    const manager = await start({ ...world, send }, { journal });
    await manager.open(kopecks(10_000));
    await manager.countDrawer();
    isBroken = true;
    const shiftId = await manager.ready(true);
    const numbers = { fnNumber: 'spare' };
    // Where only the cashier has seen the receipt, it has no numbers of its own.
    const printed = [{ fiscalParams: {} }, isTold ? { lastdoc: numbers } : { fiscalParams: numbers }];
    const receipts = printed.map((fiscal) => ({ state: { kind: 'printed', fiscal } }));
    const sale = { id: 'sale', kind: 'sale', state: 'done', at: 1, noncash: kopecks(0), shiftId } as const;
    // Puts the cash of the sale into the spare, as its receipt would. The first register knows
    // nothing of these 89.90.
    await spare('cash', { cash: { value: '89.90', cashier: { name: 'Олег' }, isOutcome: false } });
    await journal.commit(saveOperation({ ...sale, cash: kopecks(8990), obj: { receipts } }));
    await manager.close(kopecks(0));
    isBroken = false;
    await manager.countDrawer();
    // 10 000 + 8990 taken at the spare, although the first register counts just 100.00. The gap is
    // known from the receipts and isn't laid at the door of others.
    expect(manager.store.state).toMatchObject({ drawer: 18_990, cashOfOthers: 0 });
    // From here on it tells again what others do.
    await manager.open();
    await world.send('cash', { cash: { value: '50.00', cashier: { name: 'Олег' }, isOutcome: false } });
    await manager.countDrawer();
    expect(manager.store.state).toMatchObject({ drawer: 23_990, cashOfOthers: 5000 });

    await manager.open();
    // It gives out what it hasn't taken itself, also to a customer, and where an answer is lost.
    isSilent = true;
    await manager.refuseOverdraft(kopecks(20_000));
    // The register held 100.00 + 50.00 and can't give out 200.00 by its own count. The 89.90 from
    // the spare are booked into it first, and booked once although the answer was lost: 239.90.
    expect(await world.send('memstate')).toMatchObject({ cashInDrawer: '239.90' });
    await manager.moveCash('cash-out', kopecks(20_000), 'Банк');
    expect(manager.store.state).toMatchObject({ drawer: 3990, cashOfOthers: 5000 });
    expect(await world.send('memstate')).toMatchObject({ cashInDrawer: '39.90' });
  },
);

it('takes cash that the register books late for nobody else’s', async () => {
  const world = await openWorld();
  using _ = world.database;
  const journal = createJournal(world.database);
  let late: (() => Promise<unknown>) | undefined;
  const send = (async (name, ...payload) => {
    const call = () => (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
    // Withholds the first cash command and keeps it for later; further ones go straight through.
    // The caller hears that the device isn't there.
    if (name !== 'cash' || late) return call();
    late = call;
    throw DeviceNotFound;
  }) as SendToRegister;
  const manager = await start({ ...world, send }, { journal });
  const shiftId = await manager.ready(true);
  await manager.countDrawer();
  const sale = { id: 'sale', kind: 'sale', state: 'done', at: 1, noncash: kopecks(0), shiftId } as const;
  await journal.commit(saveOperation({ ...sale, cash: kopecks(8990), obj: { receipts: [] } }));
  await expect(manager.refuseOverdraft(kopecks(8990))).rejects.toBe(DeviceNotFound);
  await manager.countDrawer();
  // The register now books the 89.90 after all, when a count has already been made without them.
  // They must cancel the known gap, so the drawer stays 8990 with nothing from others.
  await late?.();
  await manager.countDrawer();
  expect(manager.store.state).toMatchObject({ drawer: 8990, cashOfOthers: 0 });
});

it('waits for no cash that the register had no paper to book', async () => {
  const world = await openWorld();
  using _ = world.database;
  const journal = createJournal(world.database);
  let hasPaper = false;
  let looks = 0;
  const send = (async (name, ...payload) => {
    if (name === 'memstate') looks += 1;
    if (name === 'cash' && !hasPaper) throw OutOfPaperException;
    const answer = await (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
    // The makers' registers don't say that they have ended their work.
    return name === 'memstate' ? { ...answer, isFinal: undefined } : answer;
  }) as SendToRegister;
  const manager = await start({ ...world, send }, { journal });
  const shiftId = await manager.ready(true);
  await manager.countDrawer();
  const sale = { id: 'sale', kind: 'sale', state: 'done', at: 1, noncash: kopecks(0), shiftId } as const;
  await journal.commit(saveOperation({ ...sale, cash: kopecks(8990), obj: { receipts: [] } }));
  await expect(manager.refuseOverdraft(kopecks(8990))).rejects.toBe(OutOfPaperException);
  hasPaper = true;
  // Reset so that just the second attempt is measured. A refusal for lack of paper is a definite
  // no, so there is no late booking to wait for by asking the register over and over.
  looks = 0;
  await manager.refuseOverdraft(kopecks(8990));
  expect(looks).toBeLessThan(9);
  expect(await world.send('memstate')).toMatchObject({ cashInDrawer: '89.90' });
});

it('believes a register without a count of its drawer that it has no paper for a payout', async () => {
  const world = await openWorld();
  using _ = world.database;
  let hasPaper = true;
  // Read at the moment of the call, so the test can change the kind of failure between two
  // payouts.
  let failure = OutOfPaperException;
  const send = (async (name: string, ...payload: unknown[]) => {
    if (name === 'cash' && !hasPaper) throw failure;
    const answer = await (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
    return name === 'memstate' ? { ...answer, cashInDrawer: undefined } : answer;
  }) as unknown as SendToRegister;
  const askCashier = vi.fn(async () => false);
  const manager = await start({ ...world, send }, { askCashier });
  const payOut = () => manager.moveCash('cash-out', kopecks(3000), 'Курьер');
  await manager.open(kopecks(10_000));
  hasPaper = false;
  await expect(payOut()).rejects.toBe(OutOfPaperException);
  // Nothing was taken and the cashier wasn't asked: the refusal is believed even without a drawer
  // count to check it against.
  expect(manager.store.state.drawer).toBe(10_000);
  // Where the line broke off he looks himself, and the last paper may be that of an equal payout.
  hasPaper = true;
  await payOut();
  [hasPaper, failure] = [false, DeviceNotFound];
  await expect(payOut()).rejects.toBe(DeviceNotFound);
  // One question in the whole test, for the broken line alone. An equal payout has already left a
  // slip, so one slip proves nothing and the text asks for two. His no makes the payout fail.
  expect(askCashier).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ text: expect.stringContaining('должно быть 2') }),
  );
});

it('opens the next shift after the clock was set back', async () => {
  const world = await openWorld();
  using _ = world.database;
  const manager = await start(world);
  // Replaces the date and leaves the timers real, since the manager's waiting must go on working.
  // The first shift thus lies in 2099 and the next one begins long before it.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2099, 0, 1) });
  await work(manager).finally(() => vi.useRealTimers());
  await manager.open(kopecks(0));
  // The later shift has the earlier time. Choosing the current shift by time alone would find the
  // closed one from 2099.
  expect([manager.isOpen(), manager.store.state.shift?.number]).toEqual([true, 2]);
});

it('sums up the shift from its operations', async () => {
  using database = openTestDatabase();
  const journal = createJournal(database);
  const manager = await start({ database, send: await openRegister() }, { journal });
  await manager.open(kopecks(10_000));
  const { shift } = manager.store.state;
  // Writes a finished operation straight into the journal, without a register. Returns get
  // negative amounts; debt and prepaid parts move no money and so enter neither `cash` nor
  // `noncash`. A card and an `eps` part can't be given together, as the first one found counts.
  const play = (direction: Sale['direction'], payments: Partial<Record<Payment['way'], number>>) => {
    const sign = direction === 'sale' ? 1 : -1;
    const parts = Object.entries(payments).map(([way, sum]) => ({ way, sum }));
    return saveOperation({
      id: String(Math.random()),
      shiftId: shift!.id,
      kind: direction,
      state: 'done',
      at: Date.now(),
      cash: kopecks(sign * (payments.cash ?? 0)),
      noncash: kopecks(
        sign * ((payments.card ?? payments.eps ?? 0) + (payments['recorded-card'] ?? 0) + (payments.qr ?? 0)),
      ),
      obj: {
        payments: parts,
        receipts: [{ record: payments.eps ? { receiptDetails: { payType: PayType.UZUM } } : {} }],
      },
    });
  };
  await journal.commit(
    play('sale', { cash: 5000 }),
    play('sale', { card: 3000, cash: 1000 }),
    play('sale', { debt: 700, prepaid: 800 }),
    play('return', { cash: 2000 }),
    play('return', { eps: 900 }),
    play('debt', { 'recorded-card': 400, qr: 500 }),
  );
  // It hears of each commit.
  await vi.waitFor(() => expect(manager.store.state.figures.sale.count).toBe(3));
  const { figures, drawer } = manager.store.state;
  // Cash 5000 + 1000, noncash 3000, debt 700 and prepaid 800 add up to 10 500. The total covers
  // what was sold, not just what was paid in the shift.
  expect(figures.sale).toEqual({
    count: 3,
    cash: 6000,
    noncash: 3000,
    debt: 700,
    prepaid: 800,
    total: 10_500,
    apps: [],
    separate: 0,
    byCode: 0,
  });
  // Both parts of the debt payment count as noncash, 400 + 500 = 900, and are shown once more by
  // how they came in.
  expect(figures.debt).toMatchObject({ noncash: 900, separate: 400, byCode: 500, total: 900 });
  expect(figures.return).toMatchObject({ count: 2, cash: 2000, noncash: 900, debt: 0, prepaid: 0, total: 2900 });
  // Read from the journal with the second argument set, since this asks for the breakdown by
  // payment app.
  expect((await journal.figures(shift!.id, true)).return.apps).toEqual([{ name: 'Uzum', sum: 900 }]);
  expect(figures['cash-in'].total).toBe(10_000);
  // Proceeds are 6000 from sales − 2000 returned = 4000. With the 10 000 of change the drawer
  // holds 14 000.
  expect([cashProceeds(figures), drawer]).toEqual([4000, 14_000]);

  const seller = {
    retailHasFR: () => true,
    isVatPayer: () => true,
    localSettings: {},
  } as unknown as ApplicationContext;
  const nextName = () => nextPlace(manager.store.state, seller)?.name;
  // Shift 1 holds six played operations, so the seventh place is next. The cash-in at the opening
  // takes no place.
  expect(nextName()).toBe('1-7');
  // One that waits for its end has taken it, and the next one stays where it is when that comes to nothing.
  const waiting = { id: 'waits', shiftId: shift!.id, kind: 'sale', state: 'open', at: Date.now() + 1 } as const;
  const named = (name: string) => ({ cash: kopecks(0), noncash: kopecks(0), obj: { body: { document: { name } } } });
  await journal.commit(saveOperation({ ...waiting, ...named('1-7') }));
  await vi.waitFor(() => expect(nextName()).toBe('1-8'));
  // The waiting 1-7 goes and 1-8 is finished in one commit. The next name is 1-9: it follows the
  // highest one taken, and going by the number of operations would hand out 1-8 again.
  await journal.commit(
    saveOperation({ ...waiting, id: 'next', state: 'done', ...named('1-8') }),
    removeOperation('waits'),
  );
  await vi.waitFor(() => expect(nextName()).toBe('1-9'));
  // The receipt of one that has come to nothing may be registered, and one of an earlier shift may end in this one.
  const dropped = { ...waiting, ...named('1-9').obj, at: Date.now() + 2 } as unknown as Sale;
  await journal.commit(keepNumber(dropped));
  await vi.waitFor(() => expect(nextName()).toBe('1-10'));
  await journal.commit(saveOperation({ ...waiting, id: 'old', state: 'done', at: Date.now() + 3, ...named('0-40') }));
  // Waiting for the name to become 1-10 would succeed at once, as it is that already. The manager
  // has to have taken in the commit before it can be shown that `0-40` changes nothing.
  await manager.upToDate();
  expect(nextName()).toBe('1-10');
});

it('closes the shift while the terminal still compares its totals, and says when it could not', async () => {
  using database = openTestDatabase();
  let refuse = (_: Error) => {};
  // Leaves the comparison pending until the test rejects it through `refuse`.
  const reconcile = () => new Promise<void>((_, reject) => (refuse = reject));
  const manager = await start({ database, send: await openRegister() }, { reconcile });
  await manager.open(kopecks(0));
  await manager.close(kopecks(0));
  // A pending comparison neither holds up the close nor counts as missing.
  expect([manager.isOpen(), manager.store.state.isReconciliationMissing]).toEqual([false, false]);
  // The next one has begun by then.
  await manager.open(kopecks(0));
  refuse(new Error('Терминал не ответил'));
  // The failure belongs to the shift before, yet it is reported while the next one is open, and
  // stays until it is dismissed.
  await vi.waitFor(() => expect(manager.store.state.isReconciliationMissing).toBe(true));
  await manager.dismissReconciliation();
  await vi.waitFor(() => expect(manager.store.state.isReconciliationMissing).toBe(false));
});

it('doesn’t take one comparison for that of a shift which was closed meanwhile', async () => {
  using database = openTestDatabase();
  // Keeps one handle per comparison, so each can be ended on its own; passing an error makes it
  // fail.
  const answers: ((failure?: Error) => void)[] = [];
  const reconcile = () =>
    new Promise<void>((resolve, reject) => {
      answers.push((failure) => (failure ? reject(failure) : resolve()));
    });
  const manager = await start({ database, send: await openRegister() }, { reconcile });
  for (const _ of ['first', 'second']) {
    await manager.open(kopecks(0));
    await manager.close(kopecks(0));
  }
  // Succeeds for the first shift, but the second was closed while it was under way. A comparison
  // of its own must follow, and its failure must be told in spite of the earlier success.
  answers[0]!();
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]!(new Error('Терминал не ответил'));
  await vi.waitFor(() => expect(manager.store.state.isReconciliationMissing).toBe(true));
});

it('compares the terminal’s totals once the sale that a card has paid has its end', async () => {
  using database = openTestDatabase();
  const journal = createJournal(database);
  const reconcile = vi.fn(async () => {});
  const manager = await start({ database, send: await openRegister() }, { journal, reconcile });
  await manager.open(kopecks(0));
  const sale = {
    id: 'paid',
    shiftId: manager.store.state.shift!.id,
    kind: 'sale',
    state: 'open',
    at: Date.now(),
  } as const;
  const payments = [{ way: 'card', sum: 100, state: { kind: 'moved' } }];
  const obj = { id: sale.id, direction: 'sale', payments, receipts: [], body: { document: {} } };
  await journal.commit(saveOperation({ ...sale, cash: kopecks(0), noncash: kopecks(100), obj }));
  // The shift closes although a card sale is unfinished; it is the comparison that has to wait,
  // since the terminal already holds money that the sale may still give back.
  await manager.close(kopecks(0));
  await expect(manager.reconcile()).rejects.toThrow('сначала закончите оплату');
  expect(reconcile).not.toHaveBeenCalled();
  await journal.commit(removeOperation('paid'));
  // Nobody asks again: the commit that removes the sale is enough to start the comparison.
  await vi.waitFor(() => expect(reconcile).toHaveBeenCalledOnce());
});

const cashier = { name: 'Соколова А. С.' };

it.each<[string, number, (world: World, manager: Awaited<ReturnType<typeof start>>) => Promise<unknown>]>([
  ['nothing', 1, async () => {}],
  ['the register has opened its own', 1, ({ send }) => send('ensureShift', { cashier })],
  [
    'somebody has closed it at the register',
    2,
    async ({ send }, manager) => {
      await manager.open(kopecks(0));
      await send('printZ', { cashier });
    },
  ],
  [
    'it is a day old',
    2,
    async (_, manager) => {
      await manager.open(kopecks(0));
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3_600_000 });
    },
  ],
])('makes both shifts ready for a receipt, whatever came before: %s', async (_name, number, prepare) => {
  const world = await openWorld();
  using _ = world.database;
  const manager = await start(world, { askCashier: async () => true });
  await prepare(world, manager);
  try {
    // Two calls at once, as when two sales begin together. Along with the id in the store they
    // must give a single shift, not one each.
    const ids = await Promise.all([manager.ready(true), manager.ready(true)]);
    expect(new Set([...ids, manager.store.state.shift?.id]).size).toBe(1);
    // The program's number and the register's are compared, the latter being a string. A shift
    // that the register opened itself is taken over as number 1; a closed or outdated one leads to
    // number 2 on both sides.
    expect([manager.store.state.shift?.number, (await world.send('memstate')).fiscalParams.shiftNumber]).toEqual([
      number,
      String(number),
    ]);
    expect(await world.send('shiftExceeds24Hours')).toBe(false);
    await expectAgreement(world);
  } finally {
    vi.useRealTimers();
  }
});

it('tells that the next sale ends a shift whose close the silent module has not heard', async () => {
  const before = Settings.get.settingsObject;
  applySettings({ ...before, country: 'uz' });
  onTestFinished(() => applySettings(before));
  using database = openTestDatabase();
  let isSilent = false;
  // Answers nothing at all, not even to `memstate`. The manager can't ask afterwards what became
  // of a command.
  const send = async () => {
    if (isSilent) throw eposError('CASH_REGISTER_ERROR');
  };
  const told: string[] = [];
  const removeDeferred = vi.fn(async () => []);
  const tell = (text: string) => {
    told.push(text);
    return () => {};
  };
  const manager = await start({ database, send: send as unknown as SendToRegister }, { tell, removeDeferred });
  await manager.open();
  isSilent = true;
  const askedAt = Date.now();
  await expect(manager.close(kopecks(0))).rejects.toThrow();
  isSilent = false;
  // The failed close leaves the shift open for now, and nothing is told yet.
  expect([manager.isOpen(), told]).toEqual([true, []]);
  // An hour passes, so the time of the close and that of the next sale can be told apart in the
  // check on `removeDeferred`.
  vi.useFakeTimers({ toFake: ['Date'], now: askedAt + 3_600_000 });
  onTestFinished(() => void vi.useRealTimers());
  await manager.ready(true);
  expect([manager.store.state.shift?.number, told]).toEqual([2, ['Смена № 1 закрыта, касса откроет новую.']]);
  // What was put aside since goes on waiting.
  expect(removeDeferred).toHaveBeenCalledExactlyOnceWith(expect.toSatisfy((upTo) => upTo < askedAt + 60_000));
  // A cashier who closes it again is asked first what he takes.
  isSilent = true;
  await expect(manager.close(kopecks(0))).rejects.toThrow();
  isSilent = false;
  // Withdraws the unanswered close, so that `settle` doesn't complete it by itself. The shift
  // stays open until the cashier closes it, and no further message appears.
  await manager.beginCloseAnew();
  await manager.settle();
  expect(manager.isOpen()).toBe(true);
  await manager.close(kopecks(0));
  expect([manager.isOpen(), told.length]).toEqual([false, 1]);
});

it('gives no number twice when another register takes the place of the first', async () => {
  const world = await openWorld();
  using _ = world.database;
  let { send } = world;
  // Reads the variable at each call. Assigning another register to `send` swaps the device under a
  // manager that isn't told of it.
  const manager = await start({ ...world, send: ((...call) => send(...call)) as SendToRegister });
  await manager.ready(true);
  send = await openRegister();
  await manager.ready(true);
  const numbers = [manager.store.state.shift?.number, (await send('memstate')).fiscalParams.shiftNumber];
  // The new register starts counting at 1, while the program goes on to 2, so its own shift
  // numbers don't repeat.
  expect(numbers).toEqual([2, '1']);
});

it.each([
  ['before the next one', false, true],
  ['during the next one', true, true],
  ['before the next one, without paper', false, false],
  ['during the next one, without paper', true, false],
])(
  'goes on at another register, and ends the shift that was left on the first once that is back %s',
  async (_, isNext, hasPaper) => {
    const world = await openWorld();
    using __ = world.database;
    let { send } = world;
    const manager = await start({ ...world, send: ((...call) => send(...call)) as SendToRegister });
    const left = await manager.ready(true);
    send = await openRegister();
    // A sale that begins meanwhile waits.
    await Promise.all([manager.changeRegister(delay(50).then(() => undefined)), manager.ready(true)]);
    expect([manager.store.state.shift?.number, await send('isOpenedShift')]).toEqual([1, true]);
    await manager.close(kopecks(0));
    const next = isNext && (await manager.ready(true));
    // Back to the first register, whose shift is still open: the close above went to the second
    // one.
    ({ send } = world);
    expect(await send('isOpenedShift')).toBe(true);
    if (!hasPaper) {
      send = (async (name, ...payload) => {
        if (name === 'printZ') throw OutOfPaperException;
        // Its shift is from yesterday.
        if (name === 'shiftExceeds24Hours') return true;
        // Goes to `world.send`, not to `send`, which by now is this very function and would call
        // itself without end.
        return (world.send as (...call: unknown[]) => unknown)(name, ...payload);
      }) as SendToRegister;
      // The shift left behind can't be ended without paper, and a sale is refused for the same
      // reason. It isn't reported as old, however, for the program's own shift isn't from
      // yesterday.
      await expect(manager.changeRegister(Promise.resolve(left))).rejects.toBe(OutOfPaperException);
      manager.findOld();
      await expect(manager.ready(true)).rejects.toBe(OutOfPaperException);
      expect(manager.store.state.isOld).toBe(false);
      ({ send } = world);
    } else {
      await manager.changeRegister(Promise.resolve(left));
      expect(await send('isOpenedShift')).toBe(false);
    }
    const now = await manager.ready(true);
    // A shift begun at the other register survives the return; ending the one left behind must not
    // end it as well.
    if (next) expect(now).toBe(next);
    expect([manager.store.state.shift?.number, (await send('memstate')).fiscalParams.shiftNumber]).toEqual([2, '2']);
  },
);

it('moves no cash in the shift of another day', async () => {
  const world = await openWorld();
  using _ = world.database;
  let isAgreed = false;
  const manager = await start(world, { askCashier: async () => isAgreed });
  await manager.open(kopecks(10_000));
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 27 * 3_600_000 });
  try {
    const payOut = () => manager.moveCash('cash-out', kopecks(4000), 'Курьер');
    await expect(payOut()).rejects.toThrow('больше суток');
    // Refusing leaves the old shift and its drawer as they were; the payout isn't put anywhere.
    expect(manager.store.state).toMatchObject({ shift: { number: 1 }, drawer: 10_000 });
    isAgreed = true;
    await payOut();
    // After his consent the money carries over, 10 000 − 4000 = 6000, and the payout stands in the
    // figures of shift 2.
    expect(manager.store.state).toMatchObject({
      ...{ shift: { number: 2 }, drawer: 6000 },
      figures: { 'cash-out': { cash: 4000 } },
    });
    await expectAgreement(world);
  } finally {
    vi.useRealTimers();
  }
});

it('notices in a register that runs all night that its shift is a day old, and asks for that no sooner', async () => {
  const world = await openWorld();
  using _ = world.database;
  // Has to come before `start`, which takes `world.send` as it is at that moment; a spy set later
  // would see nothing.
  const send = vi.spyOn(world, 'send');
  const manager = await start(world);
  await manager.open();
  send.mockClear();
  // The interval is faked along with the date, so advancing the time fires the checks and ages the
  // shift together.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: Date.now() });
  const stop = manager.watchAge();
  try {
    // Up to 23 hours the program's own clock is enough, and the register isn't troubled. Two hours
    // later the shift is past a day and gets marked.
    vi.advanceTimersByTime(23 * 3_600_000);
    expect(send).not.toHaveBeenCalled();
    vi.advanceTimersByTime(2 * 3_600_000);
    await expect.poll(() => manager.store.state.isOld).toBe(true);
    stop();
    // No interval may remain after `stop`, or the watch would outlive the one who asked for it.
    expect(vi.getTimerCount()).toBe(0);
  } finally {
    vi.useRealTimers();
  }
});

it.each([
  { by: 'the register', isTold: true, start: (manager: ShiftManager) => manager.open(kopecks(10_000)), drawer: 60_000 },
  { by: 'the cashier who opens it', start: (manager: ShiftManager) => manager.open(kopecks(50_000)), drawer: 50_000 },
  {
    by: 'the cashier whom nobody has asked',
    start: (manager: ShiftManager) => manager.ready(true),
    asked: 1,
    drawer: 50_000,
  },
])(
  'begins with the money that lies in the drawer, told once by $by',
  async ({ isTold, start: begin, asked = 0, drawer }) => {
    const world = await openWorld();
    using _ = world.database;
    await world.send('ensureShift', { cashier });
    // The 500.00 are in the drawer before the program first starts, so no journal entry explains
    // them.
    await world.send('cash', { cash: { value: '500.00', cashier, isOutcome: false } });
    const send = (async (name, ...payload) => {
      const answer = await (world.send as (...call: unknown[]) => Promise<object>)(name, ...payload);
      return name === 'memstate' && !isTold ? { ...answer, cashInDrawer: undefined } : answer;
    }) as SendToRegister;
    const askSum = vi.fn(async () => kopecks(50_000));
    const manager = await start({ ...world, send }, { askSum });
    await begin(manager);
    // A register that tells its drawer gives 50 000 + 10 000 of change = 60 000. One that doesn't
    // leaves the cashier's 50 000 as the whole content, and this must not be added to anything.
    expect(manager.store.state.drawer).toBe(drawer);
    // Nor after the next start.
    await (await start({ ...world, send }, { askSum })).ready(true);
    expect(askSum).toHaveBeenCalledTimes(asked);
  },
);

it('asks once whether to go on in the shift of a day ago, where no register closes it', async () => {
  const { database, send } = await openWorld();
  // False goes on in the old shift, true begins a new one. Each is used up by one question, so an
  // extra question would shift the answers.
  const answers = [false, true];
  const askCashier = vi.fn(async () => answers.shift());
  const again = () => start({ database, send }, { register: { isNeeded: () => false, send }, askCashier });
  const manager = await again();
  const first = await manager.ready(true);
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 25 * 3_600_000);
  // The second call relies on the first answer and asks nothing.
  expect([await manager.ready(true), await manager.ready(true), askCashier.mock.calls.length]).toEqual([
    first,
    first,
    1,
  ]);
  // A new start doesn't remember that answer and asks again; the yes now leads to another shift.
  expect(await (await again()).ready(true)).not.toBe(first);
  vi.restoreAllMocks();
  database[Symbol.dispose]();
});
