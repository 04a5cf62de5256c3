import { format } from 'date-fns';
import { givenBack } from '#payments/model/payment.ts';
import { numberOf } from '#payments/terminals/sale-terminal.ts';
import { paymentTxt } from '#payments/texts.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { arrayToMapGrouppedBy, head } from '#shared/utils/lists.ts';
import type { AskAboutMoney, Question } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import {
  answerNotice,
  type ComparedShifts,
  compareAgain,
  correctMove,
  countInTotals,
  type DoubtedMove,
  doubtGivenBack,
  type KeptNotice,
  leaveOwed,
  type MaybePaid,
  type Notice,
  seeMove,
  seeReceipt,
} from '../../journal/notices.ts';
import { DEALS, type Sale } from '../../journal/sale.ts';
import { readSale } from '../../journal/stored-sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { appName, placeOf, withName } from '../cashier-edge.ts';
import { goodsText } from '../kept-receipt.ts';
import { RECENT } from '../show-again.ts';
import { isAwaited, isCertain, isPaidAside } from './paid-aside.ts';
import { type ComparedMove, findHidden, findWrongAnswers, isCompared, isOtherSum } from './wrong-answers.ts';

const toldOf = ({ direction }: DoubtedMove['request']) =>
  (({ take: 'taken', give: 'given', undo: 'undone' }) as const)[direction];
const dayAndTime = (at: number) => format(at, 'dd.MM HH:mm');
const timeOf = ({ at }: DoubtedMove) => dayAndTime(at);

/** What a customer is to bring: a card has paid less than the till says, or got more back. */
function missingOf(notice: Notice): Kopecks | undefined {
  if (notice.kind !== 'doubted' || notice.totals) return undefined;
  const { request, slip, isWrong } = notice;
  const isMissing = isWrong ? request.direction === 'take' : request.direction !== 'take' && isCertain(slip);
  return isMissing ? request.sum : undefined;
}

/**
 * What the terminal has done when nobody waited for it any longer, or may have done. One slip may be that of any of these
 * operations.
 */
export function lateMovesToDialog(moves: readonly DoubtedMove[]): Question {
  const { request, slip, name, asideAt } = head(moves);
  const moved = request.direction === 'take' ? 'taken' : 'given';
  const told = toldOf(request);
  const isKnown = !slip?.isCopy;
  const number = numberOf(slip);
  const time = timeOf(head(moves));
  const receipts = new Set(moves.map(({ paidBy }) => paidBy));
  const advice = asideAt
    ? saleTxt(moves.length > 1 ? 'late.which-aside' : `late.${moved}-aside`, { time: dayAndTime(asideAt) })
    : receipts.has(undefined)
      ? saleTxt(`late.${told}-text`)
      : saleTxt(`late.${moved}-twice`, { receipt: [...receipts].join(', ') });
  const when = saleTxt(isKnown ? `late.${moved}-when` : 'late.see-slip', { time });
  const isOpen = isKnown && request.direction !== 'undo' && receipts.has(undefined);
  const isMissing = missingOf(head(moves)) !== undefined;
  const aboutOne = [withName(name, when), isOpen && saleTxt(`late.${moved}-once`)].filter(Boolean).join(' ');
  // Receipts of the same minute are told apart by their goods.
  const about = moves.length > 1 ? moves.map((move) => withName(move.name, '', move.at)).join('\n') : aboutOne;
  return {
    title: saleTxt(isKnown ? `late.${moved}` : `late.maybe-${moved}`, { sum: priceInText(request.sum) }),
    text: advice,
    // By its number the terminal finds the payment that is to go back.
    details: [about, slip?.receiptData ?? (number && saleTxt('owed.operation', { id: number }))]
      .filter(Boolean)
      .join('\n\n'),
    yes: saleTxt(isKnown ? `late.${moved}-back` : 'late.checked'),
    no: saleTxt(isMissing ? 'late.cash-in' : 'late.not-yet'),
    isMoneyOut: isKnown && moved === 'taken',
    mustBeAnswered: isMissing ? undefined : true,
  };
}

/** Money didn't move, though the cashier has said so: the terminal's totals have shown it, or the fiscal module has told. */
function wrongToDialog(notice: DoubtedMove | RefusedLate): Question {
  const { at, name } = notice;
  const isByCard = notice.kind === 'doubted';
  const moved = isByCard && notice.request.direction === 'take' ? 'taken' : 'given';
  const isMissing = missingOf(notice) !== undefined;
  return {
    title: isByCard
      ? saleTxt(`totals.not-${moved}`, { sum: priceInText(notice.request.sum) })
      : saleTxt('early.not-given', { sum: priceInText(notice.sum), app: notice.app }),
    text: saleTxt(`totals.not-${moved}-text`, { time: dayAndTime(at) }),
    details: withName(name, isByCard ? '' : saleTxt('early.refusal', { advice: notice.advice })).trim(),
    yes: saleTxt(isMissing ? 'late.given-back' : 'owed.given-back'),
    no: saleTxt(isMissing ? 'late.cash-in' : 'late.not-yet'),
    isMoneyOut: moved === 'given',
    mustBeAnswered: isMissing ? undefined : true,
  };
}

/** The numbers of the shifts tell a comparison that was put off from that of the next shift. */
const titleOf = ({ first, last }: ComparedShifts) =>
  first === last
    ? saleTxt('totals.of-shift', { number: first })
    : saleTxt('totals.of-shifts', { numbers: `${first}–${last}` });

/** Where the register can't read the terminal's totals, the cashier compares them. */
function totalsToDialog({ slip, ours, back, shifts }: ComparedMove['totals']): Question {
  const details = [
    ...(shifts ? [saleTxt('totals.time', { from: dayAndTime(shifts.from), to: dayAndTime(shifts.to) })] : []),
    // A slip of totals may tell payments alone, or payments and returns apart.
    ...(back ? [saleTxt('totals.back', { taken: priceInText(kopecks(ours + back)), back: priceInText(back) })] : []),
    ...(slip ? [slip] : []),
  ];
  return {
    title: shifts ? titleOf(shifts) : saleTxt('totals.title'),
    text: saleTxt(slip ? 'totals.in-slip' : 'totals.in-bank', { sum: priceInText(ours) }),
    details: details.join('\n') || undefined,
    yes: saleTxt('totals.same'),
    no: saleTxt('totals.other'),
  };
}

type RefusedLate = Extract<Notice, { kind: 'refused-late' }>;
type Owed = Extract<Notice, { kind: 'owed' | 'owed-for-return' }>;

/** The customer may have left long ago: the notice says whose money it is. */
function whoseMoney(notice: Owed): string | undefined {
  if (notice.at === undefined) return undefined;
  const { receipt } = notice;
  const time = dayAndTime(notice.at);
  if (notice.kind === 'owed-for-return') return saleTxt('owed.whose-return', { receipt, time, whose: notice.whose });
  return saleTxt('owed.whose', { time });
}

function owedText(notice: Owed): string {
  if (notice.kind === 'owed') return saleTxt(notice.receipt ? 'owed.twice' : 'owed.text', { receipt: notice.receipt });
  return saleTxt(notice.isToCard ? 'owed.card-text' : notice.isInModule ? 'owed.module-text' : 'owed.return-text');
}

/** The customer may have left: then the sale or return is still to be written down, unless its goods went by another receipt. */
const isRecordable = ({ paidBy }: MaybePaid) => paidBy === undefined;

function toDialog(notice: Exclude<Notice, DoubtedMove>): Question {
  if (notice.kind === 'paid-already') {
    const { cash, sum, receipt, goods } = notice;
    const advice = cash ? saleTxt('paid-already.cash', { sum: priceInText(cash) }) : saleTxt('paid-already.text');
    const whose = sum && saleTxt('paid-already.receipt', { receipt, sum: priceInText(sum) });
    return {
      title: saleTxt('paid-already.title'),
      text: whose ? `${whose} ${advice}` : advice,
      details: goods,
      yes: saleTxt('finished.seen'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'shift-left') {
    return {
      title: saleTxt('shift-left.title', { register: notice.register }),
      text: saleTxt('shift-left.text'),
      yes: saleTxt('shift-left.closed'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  const sum = priceInText(notice.sum);
  if (notice.kind === 'receipt-left') {
    return {
      title: saleTxt(notice.number ? 'receipt-left.title' : 'receipt-left.missing', { sum }),
      text: saleTxt(notice.number ? 'receipt-left.text' : 'receipt-left.missing-text', { number: notice.number }),
      details: withName(notice.name, '', notice.at),
      yes: saleTxt('receipt-left.yes'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'refused-late') {
    if (notice.app) return wrongToDialog(notice);
    const { advice } = notice;
    const key = advice === undefined ? 'early.absent' : 'early.refused';
    return {
      title: saleTxt(key, { sum }),
      text: withName(notice.name, saleTxt(`${key}-text`, { advice: advice?.replace(/\.$/, '') }), notice.at),
      yes: saleTxt('app.compared'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'maybe-paid') {
    const sale = readSale(notice.sale);
    const moved = sale?.direction === 'return' ? 'returned' : 'paid';
    const key = `${placeOf(sale)}.compare-${moved}` as const;
    const mayRecord = sale !== undefined && isRecordable(notice);
    const record = moved === 'returned' ? paymentTxt('back.record-button') : saleTxt('paid-code.sell');
    const { paidBy: receipt } = notice;
    const text = receipt ? saleTxt(`${placeOf(sale)}.extra-${moved}`, { receipt }) : saleTxt(`${key}-text`);
    return {
      title: saleTxt(key, { app: appName(sale), sum }),
      text,
      details: withName(notice.name, notice.isRegistered ? saleTxt('receipt.is-counted') : '', notice.at),
      yes: saleTxt('app.compared'),
      no: mayRecord ? record : saleTxt('late.not-yet'),
      mustBeAnswered: mayRecord ? undefined : true,
    };
  }
  if (notice.kind === 'code-unpaid') {
    return {
      title: saleTxt(notice.app ? 'early.not-taken' : 'open-code.unconfirmed', { sum, app: notice.app }),
      text: saleTxt('aside.unpaid', { time: dayAndTime(notice.at) }),
      details: [goodsText(notice.draft), notice.advice].filter(Boolean).join('\n\n'),
      yes: saleTxt('late.given-back'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'card-left') {
    return {
      title: saleTxt('card-left.title', { sum }),
      text: withName(notice.name, saleTxt('card-left.text'), notice.at),
      yes: saleTxt('late.checked'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'cash-left') {
    const { deal } = notice;
    const isIntake = deal === 'debt' || deal === 'deposit';
    return {
      title: saleTxt('cash-left.title', { sum }),
      text: withName(notice.name, saleTxt(isIntake ? `cash-left.${deal}-text` : 'cash-left.text'), notice.at),
      yes: saleTxt('owed.given-back'),
      no: saleTxt('owed.not-yet'),
      isMoneyOut: true,
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'owed' || notice.kind === 'owed-for-return') {
    const isToCard = notice.kind === 'owed-for-return' && notice.isToCard;
    return {
      title: saleTxt(isToCard ? 'owed.card-title' : 'owed.title', { sum }),
      text: owedText(notice),
      details: [whoseMoney(notice), notice.paymentId && saleTxt('owed.operation', { id: notice.paymentId })]
        .filter(Boolean)
        .join('\n'),
      yes: saleTxt('owed.given-back'),
      no: saleTxt('owed.not-yet'),
      isMoneyOut: true,
      mustBeAnswered: true,
    };
  }
  const { deal, at, name, cash, change, owedAt } = notice;
  const details = [
    withName(name, ''),
    cash && saleTxt(`finished.${DEALS[deal].money}-cash`, { sum: priceInText(cash) }),
    change && saleTxt('finished.change', { sum: priceInText(change) }),
    owedAt && `${paymentTxt(`thanks.owed-at-${owedAt}`)}.`,
  ];
  return {
    title: saleTxt(`finished.${deal}`, { sum, time: format(at, 'dd.MM HH:mm') }),
    text: saleTxt(`finished.${deal}-text`),
    details: details.filter(Boolean).join('\n'),
    yes: saleTxt('finished.seen'),
    mustBeAnswered: true,
  };
}

/** Notices with the same answer here stand in one window. */
function windowOf(notice: KeptNotice): string {
  if (notice.kind === 'maybe-paid') return JSON.stringify([notice.id, notice.paidBy]);
  if (notice.kind !== 'doubted') return notice.id;
  const { totals, slip, request, paidBy } = notice;
  if (totals) return JSON.stringify(totals);
  if (slip?.isCopy) return JSON.stringify([request.direction, request.sum, slip.receiptData]);
  // Once the receipt is paid, the same money is to go back: that is a window of its own.
  return JSON.stringify([notice.id, paidBy, notice.isWrong]);
}

function windowToDialog(notices: readonly KeptNotice[]): Question {
  const first = head(notices);
  if (first.kind !== 'doubted') return toDialog(first);
  const moves = notices as readonly DoubtedMove[];
  if (first.totals) return totalsToDialog(first.totals);
  return first.isWrong ? wrongToDialog(first) : lateMovesToDialog(moves);
}

/** What a customer gets back without any receipt, and by what the payment is known. */
function owedOf(notice: Notice): { readonly sum: Kopecks; readonly paymentId?: string } | undefined {
  if (notice.kind === 'owed') return notice;
  if (notice.kind === 'refused-late') return notice.app ? { sum: notice.sum } : undefined;
  if (notice.kind !== 'doubted' || notice.totals) return undefined;
  const { request, slip, isWrong } = notice;
  const isOwed = isWrong ? request.direction !== 'take' : request.direction === 'take' && slip && !slip.isCopy;
  return isOwed ? { sum: request.sum } : undefined;
}

/** A notice of the last shift or receipt: by now the next customer may be served. */
const isOfPast = (notice: Notice) =>
  notice.kind === 'receipt-left' ||
  (notice.kind === 'doubted' && notice.totals !== undefined) ||
  (notice.kind === 'owed' && notice.receipt !== undefined) ||
  (notice.kind === 'maybe-paid' && notice.isRegistered === true) ||
  (notice.kind === 'refused-late' && notice.advice === undefined);

/** Whether somebody else was served since: this money can wait until the shift ends. */
function isOfEarlier(notice: KeptNotice, last: Sale | undefined): boolean {
  if (last && isCompared(notice)) return true;
  if (!last || notice.kind !== 'doubted') return false;
  return notice.at < last.at && notice.paidBy !== last.body.document.name;
}

/** A customer who may have paid twice may still be packing when the next one has paid. */
const isStillThere = (notice: KeptNotice) =>
  notice.kind === 'doubted' &&
  notice.paidBy !== undefined &&
  notice.slip !== undefined &&
  !notice.isCompared &&
  notice.at > Date.now() - RECENT;

/** Books cash that a customer gets back or brings, which answers the notice; false while that isn't done. */
export type MoveCash = (
  kind: 'cash-in' | 'cash-out',
  noticeId: string,
  sum: Kopecks,
  reason: string,
) => Promise<boolean>;

/** Shows the cashier the notices that the journal keeps, each until it is answered: also after a restart. */
export function createNotices(
  journal: Pick<Journal, 'notices' | 'answerNotice' | 'commit'>,
  askCashier: AskAboutMoney,
  moveCash: MoveCash,
  untilIdle: () => Promise<void>,
  waits: (draft: string) => boolean = () => false,
  lastSale: () => Promise<Sale | undefined> = async () => undefined,
  recordPaid: (sale: Sale) => Promise<void> = async () => {},
) {
  const shown = new Map<string, { readonly window: string; readonly withdrawal: AbortController }>();
  const putOff = new Set<string>();
  /** The cashier has answered, and that is being done: money that was asked about once more would go back twice. */
  const answering = new Set<string>();
  let waiting: Promise<void> | undefined;

  /** Cash that nobody has booked would be missing in the evening. */
  async function isGivenBack(notice: KeptNotice): Promise<boolean> {
    const owed = owedOf(notice);
    if (!owed) return true;
    const isCash = await askCashier({
      title: saleTxt('owed.way', { sum: priceInText(owed.sum) }),
      text: saleTxt('owed.way-text'),
      yes: saleTxt('owed.in-cash'),
      no: saleTxt('owed.without-cash'),
      mustBeAnswered: true,
      isFollowUp: true,
      why: { rule: 'way-back', ids: [notice.id] },
    });
    const reason = saleTxt('owed.reason', { id: owed.paymentId ?? notice.id });
    if (isCash) return moveCash('cash-out', notice.id, owed.sum, reason);
    if (notice.kind === 'doubted') await journal.commit(answerNotice(notice.id), doubtGivenBack(notice));
    return true;
  }

  /** Ends the comparison of `ended` among these operations. Of some of them the cashier had told the wrong. */
  async function settleTotals(
    moves: readonly ComparedMove[],
    wrong: readonly ComparedMove[],
    ended = moves,
  ): Promise<void> {
    const kept = await journal.notices();
    const isToGoBack = ({ isRecorded, request }: DoubtedMove) =>
      isRecorded &&
      kept.some((other) => other.kind === 'owed-for-return' && other.isToCard && other.sum === request.sum);
    /** One slip speaks for one payment. */
    const isOwnSlip = ({ slip }: DoubtedMove) =>
      moves.filter((other) => other.slip?.receiptData === slip?.receiptData).length === 1;
    const end = (move: ComparedMove) =>
      !wrong.includes(move)
        ? answerNotice(move.id)
        : isToGoBack(move)
          ? compareAgain(move.id)
          : correctMove(move, isOwnSlip(move) ? move.slip : undefined);
    const isRestLeft = ended.length < moves.length;
    const counted = isRestLeft ? wrong.map(({ id }) => countInTotals(id)) : [];
    await journal.commit(...counted, ...ended.map(end));
    if (!isRestLeft) return;
    // The rest is asked about already, though our sums have changed.
    for (const notice of (await journal.notices()).filter(isCompared)) {
      const asked = moves.some(({ id }) => id === notice.id) && shown.get(notice.id);
      if (asked) shown.set(notice.id, { ...asked, window: windowOf(notice) });
    }
  }

  /** The register compares the terminal's totals itself, wherever it can read them. */
  async function readTotals(): Promise<readonly KeptNotice[]> {
    const kept = await journal.notices();
    const read = [...arrayToMapGrouppedBy(kept.filter(isCompared), windowOf).values()].map((moves) => ({
      moves,
      wrong: findWrongAnswers(moves),
    }));
    const settled = read.flatMap(({ moves, wrong }) => (wrong ? [{ moves, wrong }] : []));
    for (const { moves, wrong } of settled) await settleTotals(moves, wrong);
    return settled.length > 0 ? journal.notices() : kept;
  }

  /** One such payment may have paid for the goods: by the next attempt, or recorded as taken by another terminal. */
  function isListed(move: ComparedMove, withdrawn: AbortSignal): Promise<boolean | undefined> {
    const { id, request, isBelieved } = move;
    const isExtra = request.direction === 'take' && !isBelieved;
    const question = {
      title: saleTxt(`totals.is-${isExtra ? 'extra' : toldOf(request)}`, { sum: priceInText(request.sum) }),
      // The terminal lists it by the minute in which it was asked, which may be long before the cashier has told of it.
      text: withName(move.name, saleTxt('totals.look', { time: dayAndTime(request.askedAt ?? move.at) })),
      yes: saleTxt('totals.is-there'),
      no: saleTxt('totals.is-absent'),
      isFollowUp: true,
      isListed: true,
      why: { rule: 'in-totals', ids: [id] },
    } as const;
    return askCashier(question, withdrawn);
  }

  /**
   * Where the totals differ, the terminal's own list of operations tells of each that is in doubt. An answer counts as soon as
   * it is given: the others may come later, or the slip may tell them by then.
   */
  async function compare(moves: readonly ComparedMove[], isSame: boolean, withdrawn: AbortSignal): Promise<boolean> {
    const asked = (isSame ? findHidden(moves) : moves).map((move) => ({ move, told: new AbortController() }));
    const answers = await Promise.all(
      asked.map(async ({ move, told }) => {
        const isThere = await isListed(move, AbortSignal.any([withdrawn, told.signal]));
        if (isThere === undefined) return told.signal.aborted;
        const isWrong = isThere !== (move.isBelieved ?? false);
        await settleTotals(moves, isWrong ? [move] : [], [move]);
        const open = (await readTotals()).filter(isCompared);
        for (const other of asked) if (!open.some(({ id }) => id === other.move.id)) other.told.abort();
        return true;
      }),
    );
    if (answers.includes(false)) return false;
    const open = (await journal.notices()).filter(isCompared);
    const others = moves.filter(
      ({ id }) => open.some((one) => one.id === id) && !asked.some(({ move }) => move.id === id),
    );
    if (others.length > 0) await settleTotals(moves, [], others);
    return true;
  }

  async function tell(
    notices: readonly KeptNotice[],
    withdrawn: AbortSignal,
    isListed: boolean,
    showMore: () => Promise<void>,
  ): Promise<void> {
    const first = head(notices);
    const why = { rule: 'notice-waits', ids: notices.map(({ id }) => id) } as const;
    const mayBeGone = isListed && first.kind === 'doubted' && owedOf(first) !== undefined;
    // A customer who is gone doesn't come for the money: then the question ends all the same.
    const leave = mayBeGone && { no: saleTxt('owed.gone') };
    const isFindable = first.kind === 'doubted' && first.isGone;
    const closable = (mayBeGone || isFindable) && { mustBeAnswered: undefined };
    const question = { ...windowToDialog(notices), ...leave, ...closable, isListed, why };
    // What another account has taken nobody here knows: the cashier looks for each payment at once.
    const isLookedUp = isCompared(first) && (first.totals.isShared || isOtherSum(notices.filter(isCompared)));
    const isAnswered = isLookedUp ? false : await askCashier(question, withdrawn);
    if (withdrawn.aborted) return;
    // What the totals have shown is told while the others are still compared.
    if (!isCompared(first)) for (const { id } of notices) answering.add(id);
    return act(notices, isAnswered, { mayBeGone, withdrawn }, showMore)
      .finally(() => {
        for (const { id } of notices) answering.delete(id);
      })
      .catch((failure: unknown) => {
        logger.error('Ответ кассира не записан', failure);
        // At once: a receipt would take money that has gone back by now.
        for (const { id } of notices) shown.delete(id);
        return showMore();
      });
  }

  /** Does what the cashier has answered. */
  async function act(
    notices: readonly KeptNotice[],
    isAnswered: boolean | undefined,
    { mayBeGone, withdrawn }: { mayBeGone: boolean; withdrawn: AbortSignal },
    showMore: () => Promise<void>,
  ): Promise<void> {
    const first = head(notices);
    if (isCompared(first)) {
      const isDone =
        isAnswered !== undefined && (await compare(notices as readonly ComparedMove[], isAnswered, withdrawn));
      if (isDone) return showMore();
      // By now another window asks about them.
      if (!withdrawn.aborted) for (const { id } of notices) putOff.add(id);
      return;
    }
    const doubted = first.kind === 'maybe-paid' && isRecordable(first) ? readSale(first.sale) : undefined;
    if (doubted && isAnswered === false) return recordPaid(doubted);
    const missing = isAnswered === false ? missingOf(first) : undefined;
    const answer = missing
      ? await moveCash('cash-in', first.id, missing, saleTxt('late.cash-in-reason', { id: first.id }))
      : isAnswered
        ? await isGivenBack(first)
        : mayBeGone && isAnswered === false;
    const isLook = first.kind === 'doubted' && first.slip?.isCopy;
    const ids = notices.map(({ id }) => id);
    if (!answer || first.kind === 'maybe-paid') for (const id of ids) putOff.add(id);
    if (answer) {
      const isLeft = isAnswered === false && !missing;
      const answered = isLook ? seeMove : first.kind === 'maybe-paid' ? seeReceipt : answerNotice;
      // At once: a window that comes again with a part of them would tell of another difference.
      await journal.commit(
        ...notices.map((one) => (isLeft && one.kind === 'doubted' ? leaveOwed(one) : answered(one.id))),
      );
      if (answered === answerNotice) ids.forEach(givenBack);
    }
  }

  function showWhenIdle(): Promise<void> {
    waiting ??= untilIdle().then(async () => {
      waiting = undefined;
      await show(false, true);
    });
    return waiting;
  }

  /**
   * Shows the notices that haven't been shown yet. Only the end of a shift waits for the answers.
   */
  async function show(isShiftOver = false, isIdle = isShiftOver): Promise<void> {
    const answers: Promise<void>[] = [];
    const isNew = (notice: KeptNotice) => {
      // Until something new is known, whoever pays the same receipt is asked about it.
      const isOpen =
        notice.kind === 'maybe-paid'
          ? !isShiftOver && (!notice.isRegistered || notice.isSeen)
          : notice.kind === 'receipt-left'
            ? notice.number === undefined
            : notice.kind === 'doubted' &&
              !notice.totals &&
              !notice.isWrong &&
              (!notice.slip ||
                notice.isSeen ||
                isPaidAside(notice) ||
                isAwaited(notice) ||
                // The totals of the shift that ends tell more than a copy.
                (isShiftOver && notice.slip.isCopy));
      return !isOpen && !answering.has(notice.id) && shown.get(notice.id)?.window !== windowOf(notice);
    };
    if ((await readTotals()).length === 0) return;
    // The last sale may be a long one, and a notice be answered while it is read.
    const last = isShiftOver ? undefined : await lastSale();
    const all = await journal.notices();
    const isDue = (notice: KeptNotice) => {
      if (notice.kind === 'doubted') return !notice.isGone;
      return notice.kind === 'code-unpaid' ? waits(notice.draft) : isShiftOver || notice.kind !== 'shift-left';
    };
    const kept = all.filter((notice) => isDue(notice) && (!isOfEarlier(notice, last) || isStillThere(notice)));
    for (const { id } of kept.filter(isNew)) {
      // More is known than when the cashier was asked about this. What else stood in that window is told anew.
      const before = shown.get(id)?.withdrawal;
      before?.abort();
      for (const [other, { withdrawal }] of shown) if (withdrawal === before) shown.delete(other);
    }
    const isLate = (notice: KeptNotice) => !isIdle && (isOfPast(notice) || isOfEarlier(notice, last));
    const unseen = kept.filter(isNew);
    if (unseen.some(isLate)) runInBackground(showWhenIdle(), 'Сообщения кассиру не показаны');
    const fresh = unseen.filter((notice) => !isLate(notice));
    for (const [window, notices] of arrayToMapGrouppedBy(fresh, windowOf)) {
      const withdrawal = new AbortController();
      for (const { id } of notices) shown.set(id, { window, withdrawal });
      const answer = tell(notices, withdrawal.signal, isIdle, () => show(isShiftOver, isIdle));
      runInBackground(answer, 'Сообщение кассиру осталось без ответа');
      answers.push(answer);
    }
    // Cash that goes back leaves the drawer in this shift, and the next window of its end would hide the questions.
    if (isShiftOver) await Promise.allSettled(answers);
  }
  return {
    show: () => show(),
    showWhenIdle,
    readTotals,
    /** Tells once more of money that nobody had come for when its shift ended. */
    async showLeft(id: string): Promise<void> {
      const notice = (await journal.notices()).find((one) => one.id === id);
      if (notice) await tell([notice], new AbortController().signal, false, show);
    },
    /** Shows those of these notices once more that the cashier has put off. */
    async showAgain(ids: readonly string[]): Promise<void> {
      for (const id of ids) if (putOff.delete(id)) shown.delete(id);
      await show();
    },
    /** Before the shift ends: once more what the cashier has put off, and what nobody could tell. */
    async remind(): Promise<void> {
      for (const id of putOff) shown.delete(id);
      putOff.clear();
      // Until the next shift goods may lie on the receipt, and nobody is served.
      waiting = undefined;
      await show(true);
    },
  };
}
