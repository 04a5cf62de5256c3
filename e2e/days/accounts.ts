import type { CoreDatabase, Statement } from '#sales-core/journal/database.ts';
import { answerNotice } from '#sales-core/journal/notices.ts';
import { DEAL_KINDS } from '#sales-core/journal/operations.ts';
import { asksTerminal, type DealKind, type Payment, type Sale, signOf } from '#sales-core/journal/sale.ts';
import type { CardBook } from './card-terminal.ts';

type Deal = { readonly id: string; readonly kind: DealKind; readonly state: string; readonly payments: string };

/** `id`: of the operation with a card that it concerns. */
type Entry = { readonly owner: number; readonly id: string; readonly sum: number; readonly what: string };

export type Accounts = ReturnType<typeof createAccounts>;

/** Whose the money is that cards have moved, and whether each customer has paid once for what he has got. */
export function createAccounts(database: CoreDatabase, getCards: () => CardBook) {
  /** Of deals, their payments and what a terminal was asked for. */
  const owners = new Map<string, number>();
  const returns = new Set<string>();
  /** What was put right past terminal and till, after somebody had been told of it. */
  const settled: Entry[] = [];
  /** What a customer gives back once the till has written down, by its notice, that the cashier has got it. */
  const promised = new Map<string, { readonly id: string; readonly owner: number; readonly sum: number }>();
  let customer = 0;
  let customers = 0;
  /** What the terminal was asked for, the newest last. */
  const requests: { readonly id: string; readonly sum: number; readonly isBack: boolean }[] = [];

  function ask(id: string, sum: number, isBack: boolean, owner: number) {
    if (requests.some((one) => one.id === id)) return;
    requests.push({ id, sum, isBack });
    if (!owners.has(id)) owners.set(id, owner);
  }

  function follow(dealId: string, payments: readonly Payment[], soldAs?: string) {
    // A receipt that has waited for the terminal is sold by itself, whoever is served then. Without a receipt, too, a card
    // gets its money back from its own sale.
    const known = [soldAs, dealId, ...payments.map(({ id }) => id)];
    const owner = known.map((id) => owners.get(id ?? '')).find(Boolean) ?? customer;
    owners.set(dealId, owner);
    for (const { id, sum, state } of payments) {
      if (!owners.has(id)) owners.set(id, owner);
      if (state.kind === 'asked') ask(id, sum, returns.has(dealId), owner);
      if (state.kind === 'undoing') ask(state.id, sum, true, owner);
    }
  }

  const sumOf = (...ids: string[]) =>
    getCards().moves.reduce((total, { id, sum }) => (ids.includes(id) ? total + sum : total), 0);

  /** How much of it the till counts; what is under way is not yet in doubt. */
  function countedOf({ kind, state }: Deal, { id, way, sum, isByMenu, state: payment }: Payment): number {
    if (isByMenu) return state === 'done' ? -sum : 0;
    if (!asksTerminal(way)) return 0;
    if (payment.kind === 'moved') return signOf(kind) * sum;
    if (payment.kind === 'asked') return sumOf(id);
    return payment.kind === 'undoing' ? sumOf(id, payment.id) : 0;
  }

  /** Once for each operation, though the register may ask again when it has lost the answer. */
  function settle(id: string, owner: number, sum: number) {
    const what = `put right for ${id}`;
    if (!settled.some((entry) => entry.what === what)) settled.push({ owner, id, sum: -sum, what });
  }

  /** What the terminal has moved, and, with the other sign, what the till counts of it. */
  async function countedOrMoved() {
    const deals = (await database.all(
      `SELECT id, kind, state, obj -> 'payments' AS payments FROM operation WHERE kind IN (${DEAL_KINDS})`,
      [],
    )) as Deal[];
    return [
      ...getCards().moves.flatMap(({ id, sum, isForeign }) =>
        isForeign ? [] : { owner: owners.get(id), id, sum, what: `moved by request ${id}` },
      ),
      ...deals.flatMap((deal) =>
        (JSON.parse(deal.payments) as Payment[]).map((payment) => ({
          owner: owners.get(deal.id),
          id: payment.id,
          sum: -countedOf(deal, payment),
          what: `counted for ${deal.kind} ${deal.id}: ${payment.way} ${payment.id} ${payment.state.kind}`,
        })),
      ),
    ];
  }

  return {
    owners,
    requests,
    /** Who is served now. */
    customer: () => customer,
    /** The next one, or he who has bought this before. */
    serve(dealId?: string) {
      customer = (dealId !== undefined && owners.get(dealId)) || ++customers;
    },
    /** By the rows of his receipt he is known again. */
    name(rowIds: readonly string[]) {
      for (const id of rowIds) if (!owners.has(id)) owners.set(id, customer);
    },
    serveAgain(rowIds: readonly string[]) {
      customer = rowIds.map((id) => owners.get(id)).find((owner) => owner !== undefined) ?? customer;
    },
    /** Sees what the till writes down. */
    watch({ sql, params }: Statement) {
      for (const [index, value] of params.entries()) {
        if (params[index - 1] === '$.payments') follow(String(params.at(-1)), JSON.parse(String(value)));
      }
      const [id, , kind] = params;
      const given = sql === answerNotice('').sql && promised.get(String(id));
      if (given) settle(given.id, given.owner, given.sum);
      if (!sql.startsWith('INSERT INTO operation') || !DEAL_KINDS.includes(`'${kind}'`)) return;
      if (kind === 'return') returns.add(String(id));
      const { payments, body } = JSON.parse(String(params.at(-1))) as Sale;
      follow(String(id), payments, body.document.saleSyncId);
    },
    settle,
    promise: (noticeId: string, owner: number, id: string, sum: number) =>
      void promised.set(noticeId, { id, owner, sum }),
    /** The sums of which the till counts one attempt, while the terminal has moved another one of the same customer. */
    async confused(): Promise<readonly number[]> {
      const sums = new Map<string, Entry>();
      for (const { owner = 0, id, sum, what } of await countedOrMoved()) {
        sums.set(id, { owner, id, sum: (sums.get(id)?.sum ?? 0) + sum, what });
      }
      const counted = [...sums.values()].filter(({ id, sum }) => sum !== 0 && !id.startsWith('menu '));
      return counted.flatMap(({ owner, sum }) =>
        sum > 0 && counted.some((other) => other.owner === owner && other.sum === -sum) ? sum : [],
      );
    },
    /** What each customer's card has paid, and, below zero, what it has paid for. */
    async entries(): Promise<readonly Entry[]> {
      const givenBack = (await database.all(
        "SELECT cash, obj ->> 'noticeId' AS id FROM operation WHERE kind = 'cash-out' AND obj -> 'noticeId' IS NOT NULL",
        [],
      )) as { cash: number; id: string }[];
      const moves = await countedOrMoved();
      // A customer who leaves without the goods takes along the cash that was to replace his card's payment.
      const isDropped = (id: string) =>
        requests.some((one) => one.id === id && !one.isBack) && !moves.some((move) => move.id === id);
      const entries = [
        ...moves,
        ...givenBack.map(({ id, cash }) => ({
          owner: owners.get(id),
          id,
          sum: -Math.abs(cash),
          what: `cash for ${id}`,
        })),
        ...settled.filter(({ id }) => !isDropped(id)),
      ];
      return entries.filter((entry): entry is Entry => entry.owner !== undefined && entry.sum !== 0);
    },
    /** What this operation has moved and nobody has counted, unless another one of this customer makes up for it. */
    async leftOf(id: string): Promise<number> {
      const sums = new Map<string, number>();
      for (const entry of await this.entries()) {
        if (entry.owner === owners.get(id)) sums.set(entry.id, (sums.get(entry.id) ?? 0) + entry.sum);
      }
      const left = sums.get(id) ?? 0;
      return [...sums.values()].includes(-left) ? 0 : left;
    },
    /** By how much each customer's card has paid too much; below zero: too little. */
    async balances(): Promise<ReadonlyMap<number, number>> {
      const balances = new Map<number, number>();
      for (const { owner, sum } of await this.entries()) balances.set(owner, (balances.get(owner) ?? 0) + sum);
      return balances;
    },
  };
}
