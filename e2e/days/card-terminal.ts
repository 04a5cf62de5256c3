import {
  asRefusal,
  asUnderWay,
  type EarlierRequest,
  type PinpadDriver,
  type PinpadOperationResult,
  type PinpadReturn,
} from '#payments/terminals/contract.ts';
import type { Random } from './random.ts';
import { BANKS, type BankName, type SlipKind } from './slips.ts';

/** One operation in the book of a terminal; `sum` in kopecks, below zero where money has gone back. */
export interface CardMove {
  /** As the register has named its request; others have one that the register never hears. */
  readonly id: string;
  readonly sum: number;
  /** Another account of this workstation has asked for it. */
  readonly isForeign?: boolean;
}

/** The book of a terminal, as somebody reads it who stands before it. */
export interface CardBook {
  readonly moves: readonly CardMove[];
  /**
   * What its own account had moved in the totals that this slip tells; without a slip in those that were compared last.
   * Also together with those right before of which the register has heard nothing: their paper lies there.
   */
  totalsOn(slip: string | undefined): readonly number[];
  /** The register has written down what this slip tells. */
  hear(slip: string | undefined): void;
  /** Gives money back in the terminal's own menu, to whichever card is held to it. */
  giveBackInMenu(id: string, sum: number): Promise<void>;
}

/**
 * What a terminal can tell of an earlier request: all of it; its last slip, where it has no such question or has forgotten
 * the answer; nothing at all.
 */
export const MEMORIES = ['request', 'slip', 'forgotten', 'nothing'] as const;
export interface CardTraits {
  readonly bank: BankName;
  readonly memory: (typeof MEMORIES)[number];
  /** Milliseconds by which its clock is wrong. */
  readonly isFast: number;
}

/** Answers, fails or ends the program as the weather has it. */
export type Reach = <T>(work: () => T | Promise<T>, lose: () => T, refuse?: () => T) => Promise<T>;

type Asked = { readonly id: string; readonly kind: SlipKind; readonly sum: number; readonly origin?: string };
type Move = CardMove & { readonly number: string; readonly origin?: string };

const SECOND = 1000;
const toKopecks = (amount: number) => Math.round(amount * 100);
const totalOf = (moves: readonly CardMove[]) => moves.reduce((total, { sum }) => total + sum, 0);

/** The totals that a terminal has told, and which of them the register has heard. */
export function createComparisons() {
  let all: { slip: string | undefined; total: number; isHeard: boolean }[] = [];
  return {
    add: (slip: string | undefined, total: number) => void all.push({ slip, total, isHeard: false }),
    hear(slip: string | undefined) {
      const last = all.findLast((one) => one.slip === slip);
      if (last) last.isHeard = true;
    },
    totalsOn(slip: string | undefined): readonly number[] {
      // The bank's report tells of each time that is asked for.
      if (slip === undefined) {
        return all.flatMap((_, from) => {
          let total = 0;
          return all.slice(from).map((one) => (total += one.total));
        });
      }
      // Without a time two slips may be the same.
      return all.flatMap((told, index) => {
        if (told.slip !== slip) return [];
        const before = all.slice(0, index);
        const unheard = before.slice(before.findLastIndex(({ isHeard }) => isHeard) + 1).toReversed();
        let { total } = told;
        return [total, ...unheard.map((one) => (total += one.total))];
      });
    },
    forget() {
      all = [];
    },
  };
}

/** A card terminal with a book, a clock and a menu of its own. */
export function createCardTerminal(
  random: Random,
  { bank: name, memory, isFast }: CardTraits,
  tell: (text: string) => void = () => {},
) {
  const bank = BANKS[name];
  const moves: Move[] = [];
  const comparisons = createComparisons();
  let clock = Date.now() + isFast;
  let lastSlip: string | undefined;
  let compared = 0;
  /** A customer who still looks for his card, though the program has heard nothing. */
  let waiting: { asked: Asked; calls: number } | undefined;

  const now = () => {
    clock += random.int(20, 900) * SECOND;
    return new Date(clock);
  };

  const leftOf = ({ number, sum }: Move) => sum + totalOf(moves.filter(({ origin }) => origin === number));

  function perform(
    { id, kind, sum, origin }: Asked,
    { isByHand, isForeign }: { isByHand?: true; isForeign?: true } = {},
  ): PinpadOperationResult {
    const number = String(100_000_000_000 + moves.length * 7_919);
    const paid = moves.find((move) => move.number === origin);
    const isApproved = kind === 'payment' || isByHand || (paid !== undefined && leftOf(paid) >= sum);
    const slip = bank.slip({ kind, sum, at: now(), number, isApproved });
    // Not each bank prints why it has declined.
    if (isApproved || name !== 'uzbek') lastSlip = slip;
    if (!isApproved) throw asRefusal(new Error('Сумма больше остатка'));
    tell(`The terminal: ${kind} ${sum}, request ${id}${isForeign ? ' of another account' : ''}`);
    moves.push({ id, sum: kind === 'payment' ? sum : -sum, number, origin, isForeign });
    return { referenceNumber: number, receiptData: slip };
  }

  /** The customer has found his card, or has gone. */
  function finishWaiting(isNow = false) {
    if (!waiting || (!isNow && waiting.calls-- > 0)) return;
    const { asked } = waiting;
    waiting = undefined;
    if (random.chance(0.2)) return;
    try {
      perform(asked);
    } catch {
      // Nobody hears of it.
    }
  }

  /** The driver of one run of the program. */
  function connect(reach: Reach): PinpadDriver {
    const silence = () => {
      const failure = new Error('терминал не отвечает');
      throw memory === 'request' ? asUnderWay(failure) : failure;
    };
    const refuse = (advice: string) => () => {
      throw asRefusal(new Error(advice));
    };
    function move(asked: Asked): Promise<PinpadOperationResult> {
      finishWaiting();
      if (waiting) return reach<PinpadOperationResult>(refuse('Терминал занят'), silence);
      let isBegun = false;
      const work = () => {
        isBegun = true;
        return perform(asked);
      };
      const lose = () => {
        if (!isBegun && random.chance(0.5)) waiting = { asked, calls: random.int(0, 12) };
        return silence();
      };
      return reach(work, lose, refuse('отказ'));
    }

    function tellOutcome(id: string): PinpadOperationResult {
      const known = moves.find((one) => one.id === id);
      if (known) return { referenceNumber: known.number };
      if (waiting?.asked.id === id) throw asUnderWay(new Error('терминал ждёт карту'));
      return refuse('операции нет')();
    }
    async function outcomeOf({ id }: EarlierRequest) {
      finishWaiting();
      if (memory === 'request') return reach(() => tellOutcome(id), silence);
      if (memory === 'forgotten') return undefined;
      throw new Error('нет операции');
    }

    async function chequeCopy() {
      finishWaiting();
      return reach(() => ({ receiptData: lastSlip && bank.copy(lastSlip, now()) }), silence);
    }

    async function resultsRevise() {
      // While it waits for a card it compares nothing.
      finishWaiting(true);
      return reach(() => {
        const batch = moves.slice(compared);
        const payments = batch.filter(({ sum }) => sum > 0);
        const [taken, total] = [totalOf(payments), totalOf(batch)];
        const facts = { at: now(), count: batch.length, payments: taken, returns: taken - total };
        const slip = memory === 'nothing' ? undefined : bank.totals(facts);
        comparisons.add(slip, totalOf(batch.filter(({ isForeign }) => !isForeign)));
        compared = moves.length;
        tell(`The terminal has compared its totals: ${total}`);
        return { receiptData: slip };
      }, silence);
    }

    return {
      payment: ({ id, amount }) => move({ id, kind: 'payment', sum: toKopecks(amount) }),
      returnPayment({ id, amount, referenceNumber, isSameShift }: PinpadReturn) {
        const sum = toKopecks(amount);
        const isWhole = moves.some(({ number, sum: paid }) => number === referenceNumber && paid === sum);
        return move({ id, kind: isWhole && isSameShift ? 'cancellation' : 'return', sum, origin: referenceNumber });
      },
      ...(memory === 'slip' ? {} : { outcomeOf }),
      ...(memory === 'slip' || memory === 'forgotten' ? { chequeCopy } : {}),
      resultsRevise,
    };
  }

  return {
    connect,
    moves,
    ...comparisons,
    async giveBackInMenu(id: string, sum: number) {
      finishWaiting(true);
      perform({ id, kind: 'return', sum }, { isByHand: true });
    },
    /** It has moved this money, and nobody heard of it. */
    note: (id: string, sum: number) => void moves.push({ id, sum, number: id }),
    /** Another account of this workstation takes a card; answers the slip. */
    sellForOthers(id: string, sum: number) {
      finishWaiting(true);
      return perform({ id, kind: 'payment', sum }, { isForeign: true }).receiptData!;
    },
    /** Time passes: nobody waits for a card for ever. */
    pass: () => finishWaiting(true),
  };
}
