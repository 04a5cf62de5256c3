import { format } from 'date-fns';
import type { PaymentProgress, PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import { $screen, $stage } from '#payments/model/payment.ts';
import { CUSTOMER_LIMIT } from '#payments/terminals/contract.ts';
import { readSlip } from '#payments/terminals/read-slip.ts';
import { type MoveAnswer, numberOf, type TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { dueOf } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { joined, oneByOne } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import type { AskAboutMoney, MoneyQuestion } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import {
  confirmMove,
  countInstead,
  countInTotals,
  type DoubtedMove,
  denyMove,
  forgetMove,
  forgetSlip,
  isForSameGoods,
  isMovedFor,
  type Payable,
  paidBeside,
  seeMove,
  settleOtherwise,
  takeFromReceipt,
  vouchFor,
} from '../../journal/notices.ts';
import { asksTerminal, DEALS, hasMoneyMoved, type Payment, type Sale } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { withName } from '../cashier-edge.ts';
import { OrderSold } from '../follow-order.ts';
import { goodsText } from '../kept-receipt.ts';
import { findKnown } from '../returns/return-terms.ts';
import type { ShiftEdges } from '../shift/shift-manager.ts';
import { RECENT } from '../show-again.ts';
import type { TillEdges } from '../till.ts';
import { askUntilKnown } from './ask-both.ts';
import { findSlip, isOnSlip, isOverlooked, type KnownSlips, REACH } from './find-slip.ts';
import { answerBySlip, isOfKind } from './own-slip.ts';
import { findOtherReturn, isAwaited, isCertain, isForWholeAside, isPaidAside } from './paid-aside.ts';
import type { SellKept } from './sell-kept.ts';

/** Milliseconds. A terminal that is silent for longer holds up neither cash nor the end of the shift. */
const PATIENCE = 2000;

/**
 * A busy terminal is asked each second. Whoever holds his card to it so shortly before a payment begins is the customer of
 * that payment.
 */
const GLANCE = 2000;

/** Between two questions to a terminal that is silent. */
const FOLLOW_PAUSE = 5000;

type LeftAsPaid = Extract<PaymentResult, { kind: 'waiting' }>;

type KeptDoubt = DoubtedMove & { readonly id: string };

interface Edges {
  readonly journal: Pick<
    Journal,
    | 'commit'
    | 'notices'
    | 'answerNotice'
    | 'recentSales'
    | 'openSales'
    | 'comparedReturns'
    | 'findDone'
    | 'newestShifts'
    | 'saleWithReturns'
    | 'repaymentsAfter'
  > &
    KnownSlips;
  getTerminal(): TillEdges['terminal'] | undefined;
  readonly askCashier: AskAboutMoney;
  showNotices(): Promise<void>;
  /** Whether this receipt was put aside, and nobody has gone on with it. */
  isAside(draft: string): boolean;
  isShiftOpen(): boolean;
  /** Lets a receipt wait that a card has paid. */
  putAside(draft: string): Promise<void>;
  /** The goods have gone, or come back, with another receipt: nobody goes on with this one, and its cash goes back. */
  dropAside(draft: string): Promise<void>;
  /** Reads anew which receipts wait for the terminal. */
  reloadAside(): Promise<void>;
  readonly sellKept: SellKept;
  /** Settles when no customer is served but the one whose kept receipt this is: nobody waits while that is printed. */
  untilFree(draft?: string): Promise<void>;
  readonly tellFailure: ShiftEdges['tellFailure'];
  /** Has the terminal compare its totals, and reads there what has moved. */
  readTotals(): Promise<void>;
  /** Takes off a buyer's debt what a card has paid of it. */
  repayDebt(buyerId: string, sum: Kopecks): Promise<void>;
  /** Tells that a receipt is sold that has waited. */
  tellOfSold(text: string): void;
}

/** `isOther`: what is to go back now can't be this money, since the sum is another, or no card is to get it. */
function toQuestion({ id, request: { direction, sum }, at, name, slip }: KeptDoubt, isOther: boolean): MoneyQuestion {
  const moved = direction === 'take' ? 'taken' : 'given';
  const isUnsure = slip?.isCopy;
  return {
    title: saleTxt(isUnsure ? `late.maybe-${moved}` : `late.${moved}`, { sum: priceInText(sum) }),
    text: saleTxt(isUnsure ? 'late.is-on-slip' : `late.is-${moved}-here`),
    details: [withName(name, '', at), isUnsure && slip.receiptData].filter(Boolean).join('\n\n'),
    yes: saleTxt(isOther && direction === 'give' ? 'late.by-card' : 'late.count'),
    no: saleTxt('late.other'),
    why: { rule: 'late-move', ids: [id] },
  };
}

/** Where the terminal can't tell, the customer's telephone does. */
function toLastQuestion({ id, request, at, name, slip }: KeptDoubt, isOther = false): MoneyQuestion {
  return {
    title: saleTxt(request.direction === 'take' ? 'late.was-taken' : 'late.was-given', {
      sum: priceInText(request.sum),
    }),
    text: saleTxt('late.look'),
    details: [withName(name, '', at), slip?.receiptData].filter(Boolean).join('\n\n'),
    yes: saleTxt(isOther && request.direction === 'give' ? 'late.by-card' : 'money.yes'),
    no: saleTxt('money.no'),
    why: { rule: 'denied-move', ids: [id] },
  };
}

/** This advice stands in the payment while the cashier changes its sum. */
function exactSum({ request: { direction, sum } }: DoubtedMove, total: number): string {
  const moved = priceInText(sum);
  if (direction === 'give') return saleTxt('late.exact-given', { sum: moved });
  const rest = kopecks(total - sum);
  return rest > 0
    ? saleTxt('late.part-taken', { sum: moved, rest: priceInText(rest) })
    : saleTxt('late.exact-taken', { sum: moved });
}

/**
 * Money belongs to its own receipt as long as that waits or is paid, and then to one with the same goods in the same shift,
 * which has run `since`; a return that was begun anew names the same payment.
 */
const mayBeFor = (move: DoubtedMove, sale: Payable, since: number): boolean =>
  isMovedFor(move, sale) ||
  (move.paidBy === undefined &&
    (move.request.origin !== undefined ||
      (move.asideAt === undefined &&
        // The first payment of a shift opens that before the terminal is asked.
        (move.request.askedAt ?? move.at) >= since &&
        isForSameGoods(move, sale))));

/**
 * The cashier has said that a card didn't pay, and it may have paid later. Nobody pays again before the terminal was asked,
 * and what has moved by then counts for its receipt, or is on its way back.
 */
export function createDoubtedMoves({ journal, getTerminal, askCashier, showNotices, isAside, ...edges }: Edges) {
  const denied = async () =>
    (await journal.notices()).filter((notice) => notice.kind === 'doubted').filter(({ isBelieved }) => !isBelieved);
  /** The denied operations that the terminal may still tell of, or has told of; also those whose receipt waits for that. */
  const all = async () =>
    (await denied()).filter(({ isForgotten, isLeft, paidBy }) => !isForgotten || (isLeft && paidBy === undefined));
  /**
   * A customer who brings the goods again may have got the money then, though the totals were compared since; not where a
   * later attempt is in doubt: what the customer's telephone shows is of that one.
   */
  async function compared({ direction }: Payable): Promise<readonly KeptDoubt[]> {
    if (DEALS[direction].money === 'take') return [];
    const later = await denied();
    const isSame = (one: DoubtedMove, { request: { sum, origin } }: DoubtedMove) =>
      one.request.sum === sum && numberOf(one.request.origin) === numberOf(origin);
    return (await journal.comparedReturns()).filter((move) => !later.some((one) => isSame(one, move)));
  }
  const late = async (sale: Payable) => [...(await compared(sale)), ...(await all())].filter(({ slip }) => slip);

  /** The card payment that a return in cash takes back. */
  async function originOf({ body }: Payable): Promise<TerminalSlip | undefined> {
    const { saleSyncId } = body?.document ?? {};
    const known = saleSyncId === undefined ? undefined : await findKnown(journal, saleSyncId);
    const state = known?.sale.payments.find(({ way }) => asksTerminal(way))?.state;
    return state?.kind === 'moved' ? state.slip : undefined;
  }

  /** Whether money that moved then may be what is to move now: for the same receipt, or the next one after it. */
  async function isSameReceipt(move: DoubtedMove, sale: Payable): Promise<boolean> {
    // Money that went back names the sale that it was for.
    if (move.request.origin || isMovedFor(move, sale)) return true;
    const [sold] = await journal.recentSales(1);
    return move.at >= (sold?.at ?? 0);
  }

  /**
   * The terminal shows a slip that belongs to no sale that we know, and that the cashier didn't see when saying no. Whose
   * it is only the cashier can tell, among the denied operations of the sum that stands on it. A slip of another account
   * may have covered theirs.
   */
  async function take(slip: TerminalSlip, untold: readonly KeptDoubt[]) {
    const { receiptData = '' } = slip;
    const madeAt = await findSlip(journal, receiptData);
    if (madeAt !== undefined) {
      // What the terminal hasn't printed once the customer's time is over it never will: later slips are somebody else's.
      const isOver = ({ at, request: { askedAt = at } }: DoubtedMove) =>
        madeAt <= askedAt && askedAt + CUSTOMER_LIMIT < Date.now();
      return journal.commit(...untold.filter(isOver).map(({ id }) => forgetMove(id)));
    }
    const approved = readSlip(receiptData);
    const isNamed = ({ request }: DoubtedMove) =>
      isOnSlip(request.sum, receiptData) && (!approved || isOfKind(request, approved));
    // What the cashier gives back in the terminal's own menu prints a slip, too.
    const believed = (await journal.notices())
      .filter((one) => one.kind === 'doubted')
      .filter(({ isBelieved, isGone }) => isBelieved && !isGone);
    const isOfMenu = believed.some((one) => one.isRecorded && isNamed(one));
    // The last slip is that of the last payment, which the cashier may have seen go through.
    const isCovered = ({ at }: DoubtedMove) => believed.some((one) => one.at > at && isNamed(one));
    const isTold = (move: DoubtedMove) => !isOfMenu && isNamed(move) && !isCovered(move);
    await journal.commit(...untold.map((move) => (isTold(move) ? confirmMove(move.id, slip) : forgetSlip(move.id))));
  }

  /** The operations of which the cashier has just said whether they went through. */
  const said = new Map<string, boolean>();
  const isSaid = ({ id, isVouched }: KeptDoubt) => said.get(id) ?? isVouched === true;

  /** Several customers may wait, also with the same sum. */
  const tellOfSold = ({ request: { direction, sum }, name }: DoubtedMove) =>
    edges.tellOfSold(saleTxt(direction === 'take' ? 'late.sold' : 'late.returned', { sum: priceInText(sum), name }));

  /** Its customer got cash for the same goods meanwhile: what the card has got, too, is to be asked back. */
  async function isReturnedAnew(move: KeptDoubt): Promise<boolean> {
    const isReturn = move.request.direction === 'give' && move.asideAt !== undefined;
    const other = isReturn ? await findOtherReturn(journal, move) : undefined;
    if (other === undefined) return false;
    await journal.commit(settleOtherwise(move.id, other));
    await edges.dropAside(move.draft!);
    return true;
  }

  /** A slip speaks for one payment, however often that was begun: of the others the totals tell. */
  async function giveSlip({ id, slip }: KeptDoubt): Promise<void> {
    const isOnIt = (move: KeptDoubt) =>
      move.id !== id && move.slip?.isCopy && move.slip.receiptData === slip?.receiptData;
    await journal.commit(...(await all()).filter(isOnIt).map((move) => forgetSlip(move.id)));
  }

  /** The planned sale with the card's money that has moved for it already. */
  async function countFor(sale: Sale, move: KeptDoubt): Promise<Sale> {
    const { id, request, at, slip, isCompared } = move;
    await giveSlip(move);
    const askedAt = request.askedAt ?? at;
    const moved = { id, askedAt, isCompared, state: { kind: 'moved', slip } } as const;
    return { ...sale, payments: sale.payments.map((part) => (asksTerminal(part.way) ? { ...part, ...moved } : part)) };
  }

  const inTurn = oneByOne();
  /** Until it is this receipt's turn, the cashier may have sold it, or the terminal's answer may have done so before. */
  const sellAside = ({ id }: KeptDoubt) =>
    inTurn(async () => {
      const find = async () => (await all()).find((each) => each.id === id && isForWholeAside(each));
      const move = await find();
      if (!move) return;
      if (await isReturnedAnew(move)) return showNotices();
      const { draft, goods, request } = move;
      const { sum } = request;
      if (draft === undefined) {
        const repaid = edges.repayDebt(goods!, sum).then(() => tellOfSold(move));
        // Where the repayment fails, the money is told of like any that has moved late.
        return repaid.finally(() => journal.commit(denyMove(id)).then(showNotices));
      }
      const obstacle = await edges.sellKept({
        draft,
        parts: { ...paidBeside(move), noncash: sum, way: 'card', debtSum: 0 },
        isDue: async () => (await find()) !== undefined,
        count: (planned) => countFor(planned, move),
        tell: () => tellOfSold(move),
      });
      if (obstacle !== undefined && (await find())) throw new Error(obstacle);
    });

  /** Sells it while the cashier does something else, and tells of a receipt that the cashier has to sell. */
  async function sellByItself(move: KeptDoubt): Promise<void> {
    const { draft, request, asideAt = move.at } = move;
    try {
      await sellAside(move);
    } catch (failure) {
      if (draft === undefined) return logger.error('Долг, который оплатила карта, не списан', failure);
      if (failure instanceof OrderSold) {
        // The order's goods have gone elsewhere: what the card has paid here is told of like any money that has moved late.
        await edges.dropAside(draft);
        edges.tellFailure(failure, '');
        return showNotices();
      }
      const advice = saleTxt(request.direction === 'take' ? 'late.taken-aside' : 'late.given-aside', {
        time: format(asideAt, 'dd.MM HH:mm'),
      });
      edges.tellFailure(failure, advice);
    }
  }

  /** The terminal still waited for the card of a receipt that was put aside, and somebody has held one to it. */
  const isPaidSince = ({ slip, asideAt }: DoubtedMove) => (slip?.at ?? 0) > (asideAt ?? Number.POSITIVE_INFINITY);

  async function sellSoon(move: KeptDoubt): Promise<void> {
    await edges.untilFree(move.draft);
    await sellByItself(move);
  }

  const tried = new Set<string>();
  /**
   * Nothing more is to be done for a receipt that was put aside once its card has paid; not where it is paid right now. No
   * shift begins for it while nobody is there.
   */
  function sellLater(move: KeptDoubt) {
    if (!edges.isShiftOpen() || !isForWholeAside(move) || (move.draft !== undefined && !isAside(move.draft))) return;
    // Where that has failed, the cashier knows of it: the end of the shift tries again, and so does the next one.
    if (tried.has(move.id)) return;
    tried.add(move.id);
    runInBackground(sellSoon(move), 'Чек, который ждал терминала, не продан');
  }

  /** The receipt has waited for money that didn't move; a customer who is at the till again hears of it anyway. */
  async function tellOfUnpaid({ id, isLeft, draft, name, request, at }: KeptDoubt) {
    if (!isLeft || (draft !== undefined && !isAside(draft))) return;
    await edges.reloadAside();
    const key = !draft ? 'unsettled' : request.direction === 'take' ? 'unpaid' : 'unreturned';
    await askCashier({
      title: saleTxt(`aside.card-${key}`, { sum: priceInText(draft ? dueOf(readReceipt(draft)) : request.sum) }),
      text: saleTxt(`aside.${key}`, { time: format(at, 'dd.MM HH:mm') }),
      details: draft ? goodsText(draft) : name,
      yes: saleTxt('finished.seen'),
      mustBeAnswered: true,
      why: { rule: 'card-unpaid', ids: [id] },
    });
  }

  /**
   * What the terminal does, and the payment on the screen that waits for it: also one that has begun after the terminal was
   * asked.
   */
  let latest: PaymentProgress | undefined;
  let tell: ReportProgress | undefined;

  /** The operation that the cashier has seen go through for the same receipt, in place of this one. */
  async function findTwin({ paidBy, request: { sum } }: KeptDoubt) {
    if (paidBy === undefined) return undefined;
    const isTwin = (one: DoubtedMove) =>
      one.isBelieved && !one.totals && one.receipt === paidBy && one.request.sum === sum;
    return (await journal.notices()).find((notice) => notice.kind === 'doubted' && isTwin(notice));
  }

  /** The terminal itself has told that this operation has moved money. */
  async function confirm(move: KeptDoubt, slip: TerminalSlip = {}) {
    const twin = isCertain(slip) ? await findTwin(move) : undefined;
    const sales = twin ? await journal.recentCardPayments(REACH) : [];
    const sale = sales.find(({ payments }) => payments.some(({ id }) => id === twin?.id));
    // The terminal's totals may have been compared since, and hold it, too.
    const told = [...(isCertain(slip) ? [countInTotals(move.id)] : []), confirmMove(move.id, slip)];
    await journal.commit(...(sale ? countInstead(sale, twin!, move, slip) : told));
  }

  /** The terminal's last slip may be that of a sale that is still open. */
  const isSaleOpen = async () => (await journal.openSales()).length > 0;

  /** The card payment on the screen, while the terminal still waits for the card of an earlier customer. */
  let next: { readonly sale: Sale; readonly begun: number; paid?: KeptDoubt } | undefined;
  /** Whoever stands at the terminal now has paid this, and not that earlier customer. */
  const isPaidByNext = (move: DoubtedMove, awaitedAt = 0) =>
    next !== undefined &&
    awaitedAt >= next.begun - GLANCE &&
    move.request.direction === 'take' &&
    DEALS[next.sale.direction].money === 'take' &&
    !isMovedFor(move, next.sale);

  /** The terminal hasn't answered when it was asked last. */
  let isSilent = false;

  /** Asks the terminal what became of the denied operations; false while it is silent. */
  const ask = joined(async (): Promise<boolean> => {
    let isTold = true;
    isSilent = true;
    latest = undefined;
    const terminal = getTerminal()?.((progress) => {
      latest = progress;
      tell?.(progress);
    });
    const doubted = terminal ? await all() : [];
    let lastSlip: TerminalSlip | undefined;
    let ofAny: MoveAnswer | undefined;
    const untold: KeptDoubt[] = [];
    // The cashier reads of the newest one: that is what a busy terminal shows.
    for (const move of doubted.toReversed()) {
      if (move.slip || move.totals?.slip || move.isForgotten) continue;
      if (await isOverlooked(journal, move)) {
        await journal.commit(confirmMove(move.id, { receiptData: move.slipThen, isCopy: true }));
        continue;
      }
      // One answer is enough for all that only a slip tells: the terminal may print the slip each time, or be silent.
      const told: MoveAnswer = ofAny ?? (await terminal!.ask(move.request));
      if (told.kind === 'unknown' && told.isOfAny) ofAny = { ...told, isLeft: undefined, awaitedAt: undefined };
      if (told.kind === 'unknown' && (await isSaleOpen())) return false;
      const answer = await answerBySlip(journal, move.request, told);
      if (answer.kind === 'moved') {
        const awaitedAt = told.kind === 'refused' ? undefined : told.awaitedAt;
        if (next && isPaidByNext(move, awaitedAt)) {
          // That payment counts it at once, or asks whose card it was.
          next.paid = { ...move, slip: { ...answer.slip, at: Date.now() } };
          continue;
        }
        await confirm(move, { at: awaitedAt, ...answer.slip });
        if (isCertain(answer.slip)) sellLater(move);
      } else if (answer.kind === 'unknown' && answer.isLeft) isTold = false;
      else if (answer.kind === 'unknown' && answer.lastSlip) {
        lastSlip = answer.lastSlip;
        untold.push(move);
      } else if (answer.kind === 'refused') {
        await journal.answerNotice(move.id);
        runInBackground(tellOfUnpaid(move), 'Кассир не узнал, что деньги не прошли');
      } else if (!answer.isUnderWay) await journal.commit(forgetMove(move.id));
      else isTold = false;
    }
    // The payment on the screen asks whose that slip is: it is no earlier customer's.
    if (lastSlip && !next?.paid) await take(lastSlip, untold);
    isSilent = !isTold;
    return isTold;
  });

  /** Asks the terminal, and goes on without it after a while: the cashier hears of a later answer by a notice. */
  async function askPatiently(): Promise<void> {
    const told = ask();
    await within(PATIENCE, told).catch((failure) => {
      logger.info('Терминал не сказал, что с прошлой операцией', failure);
      runInBackground(told.then(showNotices), 'Прошлая операция терминала не проверена');
    });
  }

  /** Somebody who has paid otherwise since may have paid twice, and may still be at the till. */
  const isMaybeTwice = ({ paidBy, slipThen, at }: KeptDoubt) =>
    paidBy !== undefined && slipThen === undefined && at > Date.now() - RECENT;

  /** The customer who was asked about last. */
  let askedOf: KeptDoubt | undefined;

  /** The terminal answers and can't tell whether the card has paid a receipt that waits: its customer waits for nothing. */
  async function settleUntold({ id }: KeptDoubt): Promise<void> {
    // No question about somebody else covers the payment of the customer who is here.
    while (['choosing', 'running'].includes($stage.getState().kind)) await delay(GLANCE);
    const find = async () => (await all()).find((move) => move.id === id);
    const move = await find();
    // After the shift the totals tell: no customer is there, and a sale would begin the next shift.
    if (!move || !isAwaited(move) || !edges.isShiftOpen()) return;
    // With the same words the question would look like one whose answer wasn't heard.
    const isNext = askedOf && askedOf.id !== id && askedOf.request.sum === move.request.sum;
    askedOf = move;
    const question = { ...toLastQuestion(move), ...(isNext && { text: saleTxt('late.look-next') }) };
    const isPaid = await askOfUntold(move, question, () => askPatiently().then(() => true));
    // The terminal's totals will tell.
    if (isPaid === undefined) return;
    said.set(move.id, isPaid !== false);
    if (isPaid) {
      // Its customer leaves with the goods, and the next one may be served before it is sold.
      await journal.commit(vouchFor(move.id));
      await giveSlip((await find()) ?? move);
      // The shift may have ended over the question: the next one sells it.
      if (edges.isShiftOpen()) runInBackground(sellSoon(move), 'Чек, который ждал терминала, не продан');
      return;
    }
    // Only the totals can tell more of a slip that the cashier has looked at.
    await journal.commit(denyMove(move.id), ...(move.slip ? [seeMove(move.id)] : []));
    await edges.reloadAside();
  }

  /** The slip that has answered one question stands beside no other. */
  const settleInTurn = oneByOne();

  /** Of these the terminal has told what it can. */
  const settled = new Set<string>();

  /**
   * A silent terminal is asked until it answers for receipts that wait, and for customers who may have paid twice, but not
   * while it serves another one.
   */
  const follow = joined(async (): Promise<void> => {
    const left = async () => {
      const open = await all();
      // The terminal's totals or the cashier may have told of them since the last shift, or the terminal before the program
      // ended.
      for (const move of open.filter((each) => isPaidAside(each) || isSaid(each))) sellLater(move);
      return open.filter(
        (move) =>
          (move.asideAt !== undefined || isForWholeAside(move) || isMaybeTwice(move)) &&
          (!move.slip || isAwaited(move)) &&
          !move.isVouched &&
          !settled.has(move.id),
      );
    };
    // Another receipt may have begun to wait since.
    for (let moves = await left(); moves.length > 0; moves = await left()) {
      await delay(FOLLOW_PAUSE);
      // No question covers the code that a customer is scanning.
      if ($screen.getState() === 'QR' || $stage.getState().kind === 'running' || (await isSaleOpen()) || !(await ask()))
        continue;
      for (const { id } of moves) settled.add(id);
      for (const move of (await all()).filter(isAwaited)) {
        if (moves.some(({ id }) => id === move.id)) {
          runInBackground(
            settleInTurn(() => settleUntold(move)),
            'Чек, который ждал терминала, остался без ответа',
          );
        }
      }
      await showNotices();
    }
  });

  const askSoon = () => askPatiently().then(showNotices).then(follow);

  /**
   * Asks the terminal while the payment on the screen waits; whether it has answered. Nothing: the cashier has left a silent
   * terminal, for nothing has begun.
   */
  function askNow(report: ReportProgress): Promise<boolean | undefined> {
    return new Promise((resolve, reject) => {
      const cancel = () => {
        tell = undefined;
        resolve(undefined);
        runInBackground(askSoon(), 'Прошлая операция терминала не проверена');
      };
      tell = ({ text }) => report({ text, cancel, cancelText: saleTxt('sale.leave-terminal') });
      ask()
        .finally(() => {
          tell = undefined;
        })
        .then(resolve, reject);
      if (latest) tell(latest);
    });
  }

  /**
   * Asks the cashier of what the terminal hasn't told. A silent one is asked on meanwhile, and each once more before the
   * answer counts: what it tells of the operation counts instead, and false means that no money has moved.
   */
  async function askOfUntold(
    move: KeptDoubt,
    question: MoneyQuestion,
    askAgain: () => Promise<boolean | undefined>,
  ): Promise<KeptDoubt | boolean | undefined> {
    if (!(await all()).some(({ id, slip }) => id === move.id && !slip)) return askCashier(question);
    const hear = async () => {
      const now = (await denied()).find(({ id }) => id === move.id);
      return now ? now.slip && now : false;
    };
    const { answer, known } = await askUntilKnown(
      async () => (!isSilent || (await ask()) ? hear() : undefined),
      (withdrawn) => askCashier(question, withdrawn),
    );
    if (known !== undefined || answer === undefined) return known;
    return (await askAgain()) === undefined ? undefined : ((await hear()) ?? answer);
  }

  /**
   * Asks the cashier whether what has moved is for this receipt, of which `sum` is to move now, by `card` or past the
   * terminal, out of the `total`.
   */
  async function createSearch(sale: Payable, sum: number, card?: Payment, total = sum) {
    const direction = DEALS[sale.direction].money;
    const paid = numberOf(card ? card.origin : await originOf(sale));
    const isSaleKnown = card !== undefined || sale.body?.document.saleSyncId !== undefined;
    const isSame = ({ request }: DoubtedMove) =>
      request.direction === direction && request.sum === sum && (!isSaleKnown || numberOf(request.origin) === paid);
    /** Whether money was moved for this receipt, or for a return that was begun anew: it names the same payment. */
    const isOwn = (move: DoubtedMove) =>
      move.request.direction === direction &&
      (isMovedFor(move, sale) || (paid !== undefined && numberOf(move.request.origin) === paid));
    /** What a card has got too much for one return counts for the next one of the same payment. */
    const isTooMuch = (move: DoubtedMove) => card && paid !== undefined && isCertain(move.slip) && isSame(move);
    /**
     * The operations that the cashier is asked about: first those for this receipt, also of other sums, and of each sum the
     * last attempt.
     */
    async function choose(moves: readonly KeptDoubt[]): Promise<readonly KeptDoubt[]> {
      const [shift] = await journal.newestShifts();
      const since = shift?.closedAt ?? shift?.openedAt ?? 0;
      const free = moves.filter((move) => mayBeFor(move, sale, since) || isTooMuch(move));
      // Where no card is to pay, nobody else's customer is asked.
      const isNew = (move: DoubtedMove) => card && move.slip && !move.isSeen;
      const isAsked = await Promise.all(free.map((move) => isNew(move) || isSameReceipt(move, sale)));
      const asked = free.filter((_, index) => isAsked[index]);
      const own = new Map(asked.filter(isOwn).map((move) => [move.request.sum, move]));
      if (own.size === 0) return asked.filter(isSame).slice(-1);
      return [...own.values()].toSorted((one, other) => Number(isSame(other)) - Number(isSame(one)));
    }
    /** The operation that counts for this payment, or what the cashier has to do for that. */
    async function find(
      moves: readonly KeptDoubt[],
      askAbout: (move: KeptDoubt, isOther: boolean) => Promise<KeptDoubt | boolean | undefined> = (...about) =>
        askCashier(toQuestion(...about)),
    ): Promise<KeptDoubt | string | undefined> {
      for (const move of await choose(moves)) {
        const isOther = !card || !isSame(move);
        const isTold = isSaid(move) || isCertain(move.slip);
        const isKnown = (isTold && isOwn(move)) || (await askAbout(move, isOther));
        if (typeof isKnown === 'object') {
          const found = await find([isKnown]);
          if (found) return found;
          continue;
        }
        if (isKnown) {
          said.set(move.id, true);
          return isOther ? exactSum(move, total) : move;
        }
        if (isKnown === undefined) return saleTxt(direction === 'take' ? 'money.maybe-taken' : 'return.maybe-back');
        if (move.isLeft && !move.slip) await journal.commit(denyMove(move.id));
        // Only the totals can tell more of a slip that the cashier has looked at.
        if (move.slip?.isCopy && isOwn(move)) await journal.commit(seeMove(move.id));
      }
      return undefined;
    }
    return {
      choose,
      find,
      async findUntold(moves: readonly KeptDoubt[], askAgain: () => Promise<boolean | undefined>) {
        if (moves.length === 0) return undefined;
        const found = await find(moves, async (move, isOther) => {
          const question = toLastQuestion(move, isOther);
          // Once it is cancelled there, nobody can pay twice; a terminal that hangs may not hear that.
          const isCardAwaited = isSilent && latest?.isCardAwaited && (await all()).at(-1)?.id === move.id;
          return askOfUntold(move, isCardAwaited ? { ...question, text: saleTxt('late.cancel') } : question, askAgain);
        });
        // Whatever the cashier has said of one attempt, the terminal may have told meanwhile that another one has moved it.
        const told = (await late(sale)).filter((move) => isCertain(move.slip) && isOwn(move));
        return (await find(told)) ?? found;
      },
    };
  }

  /** Why this sum isn't to be paid past the terminal: a card has paid it, or a part of it. */
  async function obstacleFor(sale: Payable, sum: number): Promise<string | undefined> {
    const { choose, find, findUntold } = await createSearch(sale, sum);
    const doubted = await all();
    if ((await choose([...(await compared(sale)), ...doubted])).length === 0) {
      if (doubted.length > 0) runInBackground(askSoon(), 'Прошлая операция терминала не проверена');
      return undefined;
    }
    await askPatiently();
    const found = await find(await late(sale));
    // Nobody has told yet whether the card has paid a receipt that has waited for that.
    const left = (await all()).filter(({ isLeft, slip }) => isLeft && !slip);
    const askAgain = () => askPatiently().then(() => true);
    return (found ?? (await findUntold(left, askAgain))) as string | undefined;
  }

  /**
   * A card has paid a receipt that waits, and nobody has said whose it was: it may have been that of the customer whose receipt
   * is on the screen, or have paid these very goods before.
   */
  const isMaybeOfNext = (move: KeptDoubt, sale: Sale) =>
    isPaidAside(move) &&
    !said.has(move.id) &&
    move.request.direction === 'take' &&
    (isPaidSince(move) || (isForSameGoods(move, sale) && sale.payments.some(({ sum }) => sum === move.request.sum))) &&
    DEALS[sale.direction].money === 'take' &&
    !isMovedFor(move, sale);

  /**
   * This customer's money pays the receipt on the screen, or goes back first where its sum is another. It may be the earlier
   * one's, also where both pay the same: only those who stand there know it. Then that receipt is sold.
   */
  async function countJustPaid(sale: Sale, card: Payment, move: KeptDoubt): Promise<Sale | string | undefined> {
    const { id, slip = {}, name, at, request } = move;
    const isSame = request.sum === card.sum;
    const isBack = !isPaidSince(move);
    const isHis = await askCashier({
      title: saleTxt('late.other-paid', { sum: priceInText(request.sum) }),
      text: saleTxt(isBack ? 'late.same-goods' : 'late.whose-card'),
      details: withName(name, '', at),
      yes: saleTxt('late.of-this'),
      no: saleTxt('late.of-last'),
      mustBeAnswered: true,
      why: { rule: 'card-whose', ids: [id] },
    });
    await confirm(move, slip);
    said.set(id, !isHis);
    if (!isHis) {
      sellLater(move);
      return undefined;
    }
    // The earlier receipt waits for its customer, no longer for the terminal.
    await journal.commit(takeFromReceipt(id, sale.body.document.name));
    await (isBack && move.draft !== undefined ? edges.dropAside(move.draft) : edges.reloadAside());
    if (!isSame) {
      await showNotices();
      return saleTxt('late.first-back', { sum: priceInText(request.sum) });
    }
    return countFor(sale, move);
  }

  /**
   * A card has paid the receipt as it was then: that is sold by itself, and only what was added since is still to be paid.
   * `sum`: what is asked for now.
   */
  async function leaveAsPaid(sale: Sale, sum: number): Promise<LeftAsPaid | undefined> {
    const isPaid = (move: KeptDoubt) =>
      isSaid(move) && move.draft !== undefined && move.request.direction === 'take' && isMovedFor(move, sale);
    const move = (await all()).find(isPaid);
    if (!move) return undefined;
    const { draft, request } = move;
    const paid = readReceipt(draft!);
    // A prepayment that has gone back since has left its part to be paid here.
    const isPrepaid = toKopecks(paid.amount()) - dueOf(paid) <= sale.body.document.prepaid;
    if (dueOf(paid) !== request.sum || !isPrepaid) return undefined;
    // The terminal alone has told it: the cashier, who has cash in hand, must read it first.
    if (request.sum === sum && move.slip) return undefined;
    await edges.putAside(draft!);
    runInBackground(sellByItself(move), 'Чек, который оплатила карта, не продан');
    return { kind: 'waiting', draft };
  }

  return {
    follow,
    /** Before the shift ends: whoever can know is asked before the cashier is. */
    async askBeforeClose(): Promise<void> {
      await askPatiently();
      const isUntold = (move: KeptDoubt) => isForWholeAside(move) && !isCertain(move.slip) && !move.totals;
      if (!isSilent && (await all()).some(isUntold)) await edges.readTotals();
    },
    /**
     * What a card has paid belongs to the shift that ends. A receipt of which nobody can tell that waits on, for the terminal
     * or its totals. False: a sale has no end yet.
     */
    async sellBeforeClose(): Promise<boolean> {
      for (const move of await all()) {
        const isPaid = isCertain(move.slip) || isSaid(move);
        if ((await isReturnedAnew(move)) || !isPaid || !isForWholeAside(move)) continue;
        await sellByItself(move);
        if (await isSaleOpen()) return false;
      }
      // What an old shift has refused the next one may take.
      tried.clear();
      return true;
    },
    obstacleFor,

    /**
     * The sale as it may be played: with the money that has moved for it already. Or a text what the cashier has to do
     * first, and nothing where the cashier has left a silent terminal.
     */
    async settle(sale: Sale, report: ReportProgress): Promise<Sale | LeftAsPaid | string | undefined> {
      if (hasMoneyMoved(sale) || !getTerminal()) return sale;
      const card = sale.payments.find(({ way }) => asksTerminal(way));
      const total = sale.payments.reduce((sum, { way, sum: part }) => (way === 'prepaid' ? sum : sum + part), 0);
      if (!card) {
        const obstacle = await obstacleFor(sale, total);
        return obstacle === undefined ? sale : ((await leaveAsPaid(sale, total)) ?? obstacle);
      }
      const { find, findUntold } = await createSearch(sale, card.sum, card, total);
      const isAsked = (await all()).length > 0;
      const turn: typeof next = { sale, begun: Date.now() };
      next = isAsked ? turn : undefined;
      const isTold = isAsked ? await askNow(report).finally(() => (next = undefined)) : true;
      if (isTold === undefined) return undefined;
      const held = turn.paid ?? (await all()).find((move) => isMaybeOfNext(move, sale));
      const paid = held && (await countJustPaid(sale, card, held));
      if (paid) return paid;
      let found = await find(await late(sale));
      if (!found) {
        if (isAsked) await showNotices();
        // A terminal that has shown its last slip, and answers now, would show a new one: it needn't be asked about.
        const isSlipLast = ({ slipThen }: DoubtedMove) => slipThen !== undefined && isTold;
        const untold = (await denied()).filter((move) => isSaid(move) || (!isSlipLast(move) && !move.totals));
        const silent = [...(await compared(sale)), ...untold].filter(({ slip }) => !slip);
        found = await findUntold(silent, () => askNow(report));
      }
      if (typeof found === 'object') return countFor(sale, found);
      return found === undefined ? sale : ((await leaveAsPaid(sale, total)) ?? found);
    },
  };
}
