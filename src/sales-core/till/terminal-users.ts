import { getOpenAccount } from '#storage/page/account.ts';

/** All accounts and stores of this workstation share its terminal, and each knows its own payments alone. */
const KEY = 'terminal-users';

interface Users {
  /** The accounts whose payments the next totals hold. */
  readonly moving: readonly string[];
  /** The accounts whose payments stand in totals that were taken for another one. */
  readonly split: readonly string[];
}

const read = (): Users => JSON.parse(localStorage.getItem(KEY) ?? '{"moving":[],"split":[]}');
const keep = (users: Users) => localStorage.setItem(KEY, JSON.stringify(users));
const without = (ids: readonly string[], own: string) => ids.filter((id) => id !== own);

export function noteTerminalUser(own = getOpenAccount() ?? ''): void {
  const { moving, split } = read();
  if (!moving.includes(own)) keep({ moving: [...moving, own], split });
}

/**
 * To be called when the terminal has compared its totals. True: they hold payments of other accounts, and can't be compared
 * with our own.
 */
export function areTotalsShared(own = getOpenAccount() ?? ''): boolean {
  const { moving, split } = read();
  const others = without(moving, own);
  keep({ moving: [], split: [...new Set([...without(split, own), ...others])] });
  return others.length > 0 || split.includes(own);
}

const BEGUN_KEY = 'terminal-comparing';

/**
 * The terminal may compare its totals though nobody hears of them: the next ones don't hold all since the comparison that was
 * heard last. Answers when this account has asked for the one before.
 */
export function beginComparison(at: number, own = getOpenAccount() ?? ''): number {
  const key = `${BEGUN_KEY} ${own}`;
  const before = Number(localStorage.getItem(key));
  localStorage.setItem(key, String(at));
  return before;
}

const SLIP_KEY = 'terminal-slip';

/** The last slip that the terminal has printed for any account: it will show it to the others, too. */
interface LastSlip {
  /** The id of the operation that printed it. */
  readonly id: string;
  readonly at: number;
  readonly slip: string;
}

export const keepLastSlip = (last: LastSlip, own = getOpenAccount() ?? '') =>
  localStorage.setItem(SLIP_KEY, JSON.stringify({ ...last, own }));

/** The last slip, where another account has printed it; the own journal has its own. */
export function lastSlipOfOthers(own = getOpenAccount() ?? ''): LastSlip | undefined {
  const last = JSON.parse(localStorage.getItem(SLIP_KEY) ?? 'null') as (LastSlip & { own: string }) | null;
  return last && last.own !== own ? last : undefined;
}
