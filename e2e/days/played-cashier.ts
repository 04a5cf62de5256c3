import { setImmediate as turn } from 'node:timers/promises';
import type { Question } from '#sales-core/ask-cashier.ts';
import type { CoreDatabase } from '#sales-core/journal/database.ts';
import type { DoubtedMove } from '#sales-core/journal/notices.ts';
import type { Payment } from '#sales-core/journal/sale.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { parsePrice } from '#shared/format/price.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import type { Accounts } from './accounts.ts';
import type { CardBook, CardMove } from './card-terminal.ts';
import type { Random } from './random.ts';

type SaleText = Parameters<typeof saleTxt>[0];

/** The sum that stands in this text, where it is the one of that key. */
function sumIn(text: string, key: SaleText): number | undefined {
  const [before = '', after = ''] = saleTxt(key, { sum: '§' }).split('§');
  if (!text.startsWith(before) || !text.endsWith(after)) return undefined;
  const sum = text.slice(before.length, text.length - after.length);
  return sum.startsWith('-') ? -parsePrice(sum.slice(1)) : parsePrice(sum);
}

/** What a question about a card's money asks, by its title. */
const TITLES = {
  taken: [
    ...['money.was-taken', 'late.was-taken', 'late.taken', 'late.maybe-taken'],
    ...['totals.is-taken', 'totals.is-extra', 'totals.not-taken'],
  ],
  back: [
    ...['money.was-given', 'late.was-given', 'late.given', 'late.maybe-given', 'owed.card-title', 'owed.way'],
    ...['totals.is-given', 'totals.is-undone', 'totals.not-given'],
  ],
} as const satisfies Record<string, readonly SaleText[]>;

function readTitle(title: string): { key: SaleText; isBack: boolean; sum: number } | undefined {
  for (const [way, keys] of Object.entries(TITLES)) {
    for (const key of keys) {
      const sum = sumIn(title, key);
      if (sum !== undefined) return { key, isBack: way === 'back', sum };
    }
  }
  return undefined;
}

/** Any of these, from none to all. */
function partsOf<T>(all: readonly T[]): readonly (readonly T[])[] {
  const parts: T[][] = [[]];
  for (const one of all) parts.push(...parts.map((some) => [...some, one]));
  return parts;
}

/** What any of these come to, added or taken off. */
function sumsOf(sums: readonly number[]): ReadonlySet<number> {
  let all = new Set([0]);
  for (const one of sums) all = new Set(Array.from(all).flatMap((sum) => [sum, sum + one, sum - one]));
  return all;
}

interface Edges {
  readonly random: Random;
  readonly database: CoreDatabase;
  readonly accounts: Accounts;
  getCards(): CardBook;
  /** How often the cashier is wrong about money, or leaves a question open. */
  err(): number;
}

/** The cashier's part in what becomes of cards' money: what is read, answered, and done about it. */
export function createMoneyTalk({ random, database, accounts, getCards, err }: Edges) {
  const complaints = new Set<string>();
  const inTurn = oneByOne();
  /** The sum that the register wants to hear once more, by card. */
  let exact: number | undefined;
  /** What was to go back in cash. */
  const triedCash = new Set<string>();
  /** What was put right already, in the terminal's menu or over the counter. */
  const handed = new Set<string>();
  /** For whom the cashier has just said that he has his money, by the notice of it. */
  const toGiveBack = new Map<string, { id: string; owner: number }>();

  /** The operations that were looked for in the terminal's own list, and whether they stand there. */
  const listed = new Map<string, boolean>();

  /** What had gone back in the terminal's menu when its totals were compared, while the register hadn't heard of it. */
  const untold = new Map<string, number>();

  const hasMoved = (id: string) => getCards().moves.some((move) => move.id === id);
  const isBalance = (balance: number, isBack: boolean, sum: number) => (isBack ? -balance : balance) >= sum;

  /** Whose money it is that has moved late: of those whom the register may mean, the customer who is served comes last. */
  async function findLate(
    isBack: boolean,
    sum: number,
    ids: readonly string[],
  ): Promise<{ id: string; owner: number } | undefined> {
    const rows = (await database.all(
      `SELECT id, obj ->> '$.request.direction' != 'take' AS isBack FROM operation
        WHERE kind = 'notice' AND state = 'open' AND obj ->> 'kind' = 'doubted'
          AND obj ->> '$.request.sum' = ? AND obj -> 'slip' IS NOT NULL`,
      [sum],
    )) as { id: string; isBack: number }[];
    // A payment too many, and one that has gone back: the customer is to get this sum, and to give it.
    const isBoth = (owner: number) => {
      const own = rows.filter(({ id }) => accounts.owners.get(id) === owner);
      return own.some((one) => one.isBack) && own.some((one) => !one.isBack);
    };
    const balances = await accounts.balances();
    const own = accounts.customer();
    const known = await Promise.all(
      rows.map(async ({ id }) => ({ id, owner: accounts.owners.get(id)!, left: await accounts.leftOf(id) })),
    );
    return known
      .filter(
        ({ id, owner, left }) =>
          handed.has(id) ||
          isBoth(owner) ||
          isBalance(left, isBack, sum) ||
          isBalance(balances.get(owner) ?? 0, isBack, sum),
      )
      .toSorted((one, other) => Number(one.owner === own) - Number(other.owner === own))
      .toSorted((one, other) => Number(ids.includes(other.id)) - Number(ids.includes(one.id)))[0];
  }

  /** Who has brought goods back whose return is only recorded. */
  async function findReturn(text: string, sum: number): Promise<{ id: string; owner: number } | undefined> {
    const rows = (await database.all(
      "SELECT id, obj ->> '$.body.document.name' AS name, obj -> 'payments' AS payments FROM operation WHERE kind = 'return'",
      [],
    )) as { id: string; name: string; payments: string }[];
    // At another terminal it goes back there.
    const isHere = (payment: Payment) => payment.isByMenu && payment.sum === sum;
    const found = rows.find(
      ({ name, payments }) => text.includes(`№ ${name} `) && (JSON.parse(payments) as Payment[]).some(isHere),
    );
    return found && { id: found.id, owner: accounts.owners.get(found.id)! };
  }

  /** Whether this money is of the receipt on the screen, and not yet counted. */
  async function isHere(isBack: boolean, sum: number): Promise<boolean> {
    const own = accounts.customer();
    const isOwn = ({ id, sum: moved }: { id: string; sum: number }) =>
      accounts.owners.get(id) === own && moved === (isBack ? -sum : sum);
    const balance = (await accounts.balances()).get(own) ?? 0;
    return isBalance(balance, isBack, sum) && getCards().moves.some(isOwn);
  }

  /** Once, though the register may ask again when it has lost the answer. */
  async function giveBackInMenu({ id, owner }: { id: string; owner: number }, sum: number) {
    if (handed.has(id)) return;
    handed.add(id);
    accounts.owners.set(`menu ${id}`, owner);
    await getCards().giveBackInMenu(`menu ${id}`, sum);
  }

  /** Right, wrong, or no answer at all. */
  function say(truth: boolean, mayErr: { yes: boolean; no: boolean }): boolean | undefined {
    if (!random.chance(err())) return truth;
    if (random.chance(0.3)) return undefined;
    return mayErr[truth ? 'no' : 'yes'] ? !truth : truth;
  }

  /** These, or all that are still in doubt. */
  async function findMoves(ids?: readonly string[]): Promise<readonly (DoubtedMove & { id: string })[]> {
    const doubted = "kind = 'notice' AND state = 'open' AND obj ->> 'kind' = 'doubted'";
    const which = ids ? 'id IN (SELECT value FROM json_each(?))' : doubted;
    const rows = await database.all(`SELECT id, obj FROM operation WHERE ${which}`, ids ? [JSON.stringify(ids)] : []);
    return (rows as { id: string; obj: string }[]).map(({ id, obj }) => ({ id, ...JSON.parse(obj) }));
  }

  const isOfEarlier = ({ request, at, totals }: DoubtedMove) => (request.askedAt ?? at) < (totals?.since ?? 0);

  const errorOf = ({ request: { direction, sum }, isBelieved }: DoubtedMove) =>
    (direction === 'take') === Boolean(isBelieved) ? -sum : sum;

  /** Whether the terminal lists these operations, as a person looks for them: by their sums, and whose they are. */
  async function findListed(moves: readonly (DoubtedMove & { id: string })[]): Promise<void> {
    const balances = await accounts.balances();
    const ownerOf = ({ id }: { id: string }) => accounts.owners.get(id)!;
    // Another attempt of the same customer may have moved the money.
    const count = (owner: number, sum: number) =>
      getCards().moves.filter((one) => one.sum === sum && ownerOf(one) === owner).length;
    const isBack = (owner: number, sum: number) => count(owner, -sum) >= count(owner, sum);
    // What was told wrong of the same money may stand in another comparison.
    const mayBeWrong = (await findMoves()).filter((move) => {
      const { id, request, isBelieved = false, totals } = move;
      // What has just gone back in the menu is settled, though the till hasn't written that down yet.
      if (!totals && handed.has(id)) return false;
      return (request.direction === 'undo' ? isBack(ownerOf(move), request.sum) : hasMoved(id)) !== isBelieved;
    });
    const wrong = [...new Set(mayBeWrong.map(ownerOf))].flatMap((owner) => {
      const own = mayBeWrong.filter((move) => ownerOf(move) === owner);
      // An attempt that was made since stands in no such list, and makes up for nothing there.
      const since = own.filter(({ totals }) => totals === undefined);
      const parts = partsOf(own.filter((move) => !since.includes(move))).map((some) => [...some, ...since]);
      const balance = balances.get(owner) ?? 0;
      return parts.find((some) => some.reduce((sum, move) => sum + errorOf(move), 0) === balance) ?? [];
    });
    for (const move of moves) {
      const { id, request, isRecorded, isBelieved = false } = move;
      const isReturn = (one: CardMove) => one.id.startsWith('menu ') && one.sum === -request.sum;
      listed.set(id, isRecorded ? getCards().moves.some(isReturn) : wrong.some((one) => one.id === id) !== isBelieved);
    }
  }

  async function noteUntold(): Promise<void> {
    for (const { id, request } of await findMoves()) if (hasMoved(`menu ${id}`)) untold.set(id, request.sum);
  }

  /** Whether the terminal's totals are the till's. */
  async function compareTotals({ text, why }: Question): Promise<boolean> {
    const moves = await findMoves(why?.ids ?? []);
    const ours = (['totals.in-slip', 'totals.in-bank'] as const)
      .map((key) => sumIn(text.replaceAll('\u00a0', ' '), key))
      .find((sum) => sum !== undefined);
    const totals = getCards().totalsOn(moves[0]?.totals?.slip ?? undefined);
    await findListed(moves);
    const isWrong = ({ id, isBelieved = false }: { id: string; isBelieved?: boolean }) => listed.get(id) !== isBelieved;
    const wrong = moves.filter(isWrong);
    const known = wrong.reduce((total, move) => total + (move.isRecorded ? 0 : errorOf(move)), 0);
    // What goes back in the terminal's menu may stand in the comparison before or after.
    const recorded = (await database.all(
      "SELECT obj ->> '$.request.sum' AS sum FROM operation WHERE kind = 'notice' AND obj -> 'isRecorded' IS NOT NULL",
      [],
    )) as { sum: number }[];
    const elsewhere = moves.filter((move) => !move.isRecorded && isOfEarlier(move) && isWrong(move));
    const open = sumsOf([
      ...recorded.map(({ sum }) => sum),
      ...elsewhere.map(({ request }) => request.sum),
      ...untold.values(),
      ...(await accounts.confused()),
    ]);
    if (ours === undefined || !totals.some((total) => open.has(total - ours - known))) {
      complaints.add(`the terminal has moved ${totals}, of which ${known} in doubt; the till says ${ours}\n${text}`);
    }
    return known === 0 && !wrong.some(({ isRecorded }) => isRecorded);
  }

  async function answer(question: Question): Promise<boolean | undefined> {
    const { title, yes } = question;
    const is = (...keys: SaleText[]) => keys.some((key) => yes === saleTxt(key));
    const asked = readTitle(title.replaceAll('\u00a0', ' '));
    if (title.startsWith(saleTxt('totals.title'))) {
      return compareTotals(question);
    }
    if (is('finished.seen')) return true;
    if (!asked) return random.chance(0.5);
    const { key, isBack, sum } = asked;
    const isLate = key === 'late.was-taken' || key === 'late.was-given';
    if (is('money.yes') && !isLate) {
      const { id = '' } = accounts.requests.findLast((one) => one.sum === sum && one.isBack === isBack) ?? {};
      return say(hasMoved(id), { yes: true, no: true });
    }
    if (is('money.is-back')) return isHere(true, sum);
    const [move] = await findMoves(question.why?.ids ?? []);
    if (is('totals.is-there')) {
      // Where the slip shows that the totals differ, nobody has been asked about them before.
      await findListed([move!]);
      return listed.get(move!.id);
    }
    if (key === 'totals.not-taken') {
      accounts.settle(move!.id, accounts.owners.get(move!.id)!, -sum);
      return true;
    }
    if (key === 'totals.not-given') {
      // A return that was only recorded is known by its goods: whoever still misses the sum has brought them.
      const [missing] = [...(await accounts.balances())].find(([, balance]) => balance === sum) ?? [];
      toGiveBack.set(move!.id, { id: move!.id, owner: (accounts.owners.get(move!.id) ?? missing)! });
      return true;
    }
    if (isLate || is('late.count', 'late.by-card')) {
      const isOurs = await isHere(isBack, sum);
      const given = say(isOurs, { yes: false, no: true });
      if (given && is('late.by-card')) exact = sum;
      return given;
    }
    if (key === 'owed.card-title') {
      const found = await findReturn(question.details ?? '', sum);
      if (found) await giveBackInMenu(found, sum);
      return true;
    }
    if (key === 'owed.way') {
      const found = toGiveBack.get(move!.id);
      // The drawer may not hold so much: then it goes back by card.
      const isFirst = found !== undefined && !triedCash.has(found.id);
      if (!found || (isFirst && !handed.has(found.id) && random.chance(0.5))) {
        if (found) triedCash.add(found.id);
        return true;
      }
      await giveBackInMenu(found, sum);
      return false;
    }
    if (is('late.taken-back', 'late.given-back')) {
      const found = await findLate(isBack, sum, question.why?.ids ?? []);
      // Where a customer is to get one sum and to give another, this is clear only once the other is settled.
      const complaint = `nobody is to get or to give ${sum}: ${title} ${question.text}`;
      complaints[found ? 'delete' : 'add'](complaint);
      // His receipt may still take it.
      if (!found || (found.owner === accounts.customer() && err() > 0)) return undefined;
      if (is('late.given-back')) accounts.promise(move!.id, found.owner, found.id, -sum);
      toGiveBack.set(move!.id, found);
      return true;
    }
    return true;
  }

  return {
    complaints,
    noteUntold,
    // One window stands open at a time: what was answered in the last one is written down by then.
    answer: (question: Question, withdrawn?: AbortSignal) =>
      inTurn(async () => {
        for (let turns = 0; turns < 20; turns += 1) await turn();
        return withdrawn?.aborted ? undefined : answer(question);
      }),
    /** Whether it is a question about a card's money. */
    isMeant: ({ title }: Question) =>
      title.startsWith(saleTxt('totals.title')) || readTitle(title.replaceAll('\u00a0', ' ')) !== undefined,
    /** What the register has asked to be paid by card once more, told once. */
    takeExact() {
      const sum = exact;
      exact = undefined;
      return sum;
    },
  };
}
