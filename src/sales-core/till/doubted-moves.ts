import { format } from 'date-fns';
import type { PaymentProgress, ReportProgress } from '#payments/model/contract.ts';
import { type MoveAnswer, type MoveRequest, numberOf, type TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { joined } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import { confirmMove, type DoubtedMove, forgetMove, isMovedFor } from '../journal/notices.ts';
import { asksTerminal, DEALS, hasMoneyMoved, type Sale } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { withName } from './cashier-edge.ts';
import { findSlip, isOnSlip, isOverlooked, type KnownSlips } from './find-slip.ts';
import type { TillEdges } from './till.ts';

/** A terminal that is silent for longer holds up neither cash nor the end of the shift. */
const PATIENCE = 2000;

type KeptDoubt = DoubtedMove & { readonly id: string };

interface Edges {
  readonly journal: Pick<Journal, 'commit' | 'notices' | 'answerNotice' | 'recentSales'> & KnownSlips;
  getTerminal(): TillEdges['terminal'] | undefined;
  readonly askCashier: AskCashier;
  /** Answers whether there was something that the cashier hasn't read yet. */
  showNotices(): Promise<boolean>;
}

/** `isOther`: another sum is to move now, of which this one can't be a part. */
function toQuestion({ request: { direction, sum }, at, name, slip }: DoubtedMove, isOther: boolean): Question {
  const moved = direction === 'take' ? 'taken' : 'given';
  const time = format(at, 'dd.MM HH:mm');
  const howToCount = saleTxt('late.other-sum', { sum: priceInText(sum) });
  const text = slip?.isCopy
    ? `${saleTxt('late.see-slip', { time })} ${isOther ? howToCount : saleTxt('late.is-on-slip')}`
    : isOther
      ? `${saleTxt(`late.${moved}-when`, { time })} ${howToCount}`
      : saleTxt(`late.is-${moved}-here`, { time });
  return {
    title: saleTxt(slip?.isCopy ? `late.maybe-${moved}` : `late.${moved}`, { sum: priceInText(sum) }),
    text: withName(name, text),
    details: slip?.isCopy && slip.receiptData,
    yes: saleTxt(isOther ? 'late.change-sum' : 'late.count'),
    no: saleTxt('late.other'),
  };
}

/** Where the terminal can't tell, the customer's telephone does. */
function toLastQuestion({ request, at, name }: DoubtedMove, isOther: boolean): Question {
  const sum = priceInText(request.sum);
  const howToCount = isOther ? saleTxt('late.other-sum', { sum }) : saleTxt('late.look-count');
  return {
    title: saleTxt(request.direction === 'take' ? 'late.was-taken' : 'late.was-given', { sum }),
    text: withName(name, `${saleTxt('late.look', { time: format(at, 'dd.MM HH:mm') })} ${howToCount}`),
    yes: saleTxt(isOther ? 'late.change-sum' : 'late.count'),
    no: saleTxt('money.no'),
  };
}

/** It stands in the payment while he changes its sum. */
const exactSum = ({ request }: DoubtedMove) => saleTxt('late.exact-sum', { sum: priceInText(request.sum) });

/** Another one may have bought the same goods while its receipt waited. */
const mayBeFor = (move: DoubtedMove, sale: Sale): boolean => move.paidBy === undefined || isMovedFor(move, sale);

/**
 * A customer may pay after the cashier has said that he didn't. Nobody pays again before the terminal was asked, and what
 * has moved by then counts for its receipt, or is on its way back.
 */
export function createDoubtedMoves({ journal, getTerminal, askCashier, showNotices }: Edges) {
  const denied = async () =>
    (await journal.notices()).filter((notice) => notice.kind === 'doubted').filter(({ isBelieved }) => !isBelieved);
  /** Those that the terminal may still tell of, or has told of. */
  const all = async () => (await denied()).filter(({ isForgotten }) => !isForgotten);

  /** Whether the money that is to move now may be that of then: for the same receipt, or the next one after it. */
  async function isSameReceipt(move: DoubtedMove, sale: Sale): Promise<boolean> {
    // It names the sale that comes back.
    if (move.request.origin || isMovedFor(move, sale)) return true;
    const [sold] = await journal.recentSales(1);
    return move.at >= (sold?.at ?? 0);
  }

  /**
   * A slip of no sale that we know, nor one that the cashier saw when he said no. Whose it is only he can tell, among those of
   * the sum that stands on it.
   */
  async function take(slip: TerminalSlip, untold: readonly KeptDoubt[]) {
    const { receiptData = '' } = slip;
    if ((await findSlip(journal, receiptData)) !== undefined) return;
    const named = untold.filter(({ request }) => isOnSlip(request.sum, receiptData));
    await journal.commit(...(named.length > 0 ? named : untold).map(({ id }) => confirmMove(id, slip)));
  }

  /** What the terminal does, and the payment that waits for it: also one that has begun after the question. */
  let latest: PaymentProgress | undefined;
  let tell: ReportProgress | undefined;

  /** Asks the terminal what became of them. */
  const ask = joined(async (): Promise<void> => {
    latest = undefined;
    const terminal = getTerminal()?.((progress) => {
      latest = progress;
      tell?.(progress);
    });
    const doubted = terminal ? await all() : [];
    let lastSlip: TerminalSlip | undefined;
    let ofAny: MoveAnswer | undefined;
    const untold: KeptDoubt[] = [];
    for (const move of doubted) {
      if (move.slip || move.totals?.slip) continue;
      if (await isOverlooked(journal, move)) {
        await journal.commit(confirmMove(move.id, { receiptData: move.slipThen, isCopy: true }));
        continue;
      }
      // It may print the slip each time.
      const answer: MoveAnswer = ofAny ?? (await terminal!.ask(move.request));
      if (answer.kind === 'moved') await journal.commit(confirmMove(move.id, answer.slip));
      else if (answer.kind === 'unknown' && answer.lastSlip) {
        lastSlip = answer.lastSlip;
        if (answer.isOfAny) ofAny = answer;
        untold.push(move);
      } else if (answer.kind === 'refused') await journal.answerNotice(move.id);
      else if (!answer.isUnderWay) await journal.commit(forgetMove(move.id));
    }
    if (lastSlip) await take(lastSlip, untold);
  });

  /** The cashier hears of what has moved, also when that is known only later. True: he has something to read. */
  const askSoon = () =>
    within(PATIENCE, ask().then(showNotices)).catch((failure) => {
      logger.info('Терминал не сказал, что с прошлой операцией', failure);
      return false;
    });

  /** False: the cashier has left a silent terminal, for nothing has begun. No payment on the screen waits for it then. */
  function askNow(report: ReportProgress): Promise<boolean> {
    return new Promise((resolve, reject) => {
      const cancel = () => {
        tell = undefined;
        resolve(false);
        runInBackground(askSoon(), 'Прошлая операция терминала не проверена');
      };
      tell = (progress) => report({ ...progress, cancel });
      ask()
        .finally(() => {
          tell = undefined;
        })
        .then(() => resolve(true), reject);
      if (latest) tell(latest);
    });
  }

  /** Before this sum is paid past the terminal. True: it has moved, or another for the same receipt, and the cashier reads of it first. */
  async function hasMovedBefore(direction: MoveRequest['direction'], sum: number, sale?: Sale): Promise<boolean> {
    const doubted = await all();
    const isSame = (move: DoubtedMove) =>
      move.request.direction === direction &&
      ((sale && isMovedFor(move, sale)) || (move.request.sum === sum && move.paidBy === undefined));
    if (doubted.some(isSame)) return askSoon();
    if (doubted.length > 0) runInBackground(askSoon(), 'Прошлая операция терминала не проверена');
    return false;
  }

  return {
    /** Before the shift ends. */
    askSoon,
    hasMovedBefore,

    /**
     * The sale as it may be played: with the money that has moved for it already. Nothing while the cashier has to decide, or
     * what he has to change.
     */
    async settle(sale: Sale, report: ReportProgress): Promise<Sale | string | undefined> {
      if (hasMoneyMoved(sale) || !getTerminal()) return sale;
      const direction = DEALS[sale.direction].money;
      const card = sale.payments.find(({ way }) => asksTerminal(way));
      if (!card) {
        const total = sale.payments.reduce((sum, part) => sum + part.sum, 0);
        return (await hasMovedBefore(direction, total, sale)) ? undefined : sale;
      }
      const isHis = ({ request }: DoubtedMove) =>
        request.direction === direction &&
        request.sum === card.sum &&
        numberOf(request.origin) === numberOf(card.origin);
      /** Also for a return that was begun anew: it names the same payment. */
      const isOwn = (move: DoubtedMove) =>
        move.request.direction === direction &&
        (isMovedFor(move, sale) || (card.origin && numberOf(move.request.origin) === numberOf(card.origin)));
      /** Those that he is asked about: what was moved for this receipt comes first, also other sums, of each the last attempt. */
      async function choose(moves: readonly KeptDoubt[]): Promise<readonly KeptDoubt[]> {
        const isAsked = await Promise.all(
          moves.map((move) => (move.slip && !move.isSeen) || isSameReceipt(move, sale)),
        );
        const asked = moves.filter((_, index) => isAsked[index]);
        const own = new Map(asked.filter(isOwn).map((move) => [move.request.sum, move]));
        if (own.size === 0) return asked.filter(isHis).slice(-1);
        return [...own.values()].toSorted((one, other) => Number(isHis(other)) - Number(isHis(one)));
      }
      async function count({ id, slip }: KeptDoubt): Promise<Sale> {
        // A slip speaks for one payment, however often that was begun.
        const isOnIt = (move: KeptDoubt) =>
          move.id !== id && move.slip?.isCopy && move.slip.receiptData === slip?.receiptData;
        for (const move of (await all()).filter(isOnIt)) await journal.answerNotice(move.id);
        const moved = { ...card!, id, state: { kind: 'moved', slip } } as const;
        return { ...sale, payments: sale.payments.map((part) => (part === card ? moved : part)) };
      }
      /** The sale with what has moved, or what he has to change for it; false where he knows none of them. */
      async function askOf(moves: readonly KeptDoubt[], toText: typeof toQuestion) {
        for (const move of moves) {
          const isOther = !isHis(move);
          const isKnown = await askCashier(toText(move, isOther));
          if (isKnown) return isOther ? exactSum(move) : count(move);
          if (isKnown === undefined) return undefined;
        }
        return false;
      }
      if ((await all()).length > 0) {
        if (!(await askNow(report))) return undefined;
        const late = (await all()).filter((move) => move.slip && mayBeFor(move, sale));
        const chosen = await choose(late);
        const settled = await askOf(chosen, toQuestion);
        if (settled) return settled;
        const isNew = await showNotices();
        if (settled === undefined || (chosen.length === 0 && isNew && late.length > 0)) return undefined;
      }
      // A terminal that has shown its last slip would show a new one by now.
      const untold = (await denied()).filter(
        (move) => !move.slip && !move.slipThen && !move.totals && mayBeFor(move, sale),
      );
      const settled = await askOf(await choose(untold), toLastQuestion);
      return settled === false ? sale : settled;
    },
  };
}
