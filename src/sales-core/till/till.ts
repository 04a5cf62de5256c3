import type { PaidReceipt, PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import { numberOf } from '#payments/terminals/sale-terminal.ts';
import { kopecks } from '#shared/domain/money.ts';
import { isNoRoom, noRoomText } from '#shared/errors/for-cashier.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import type { Write } from '../journal/database.ts';
import { holdDocument, releaseDocument } from '../journal/documents.ts';
import type { Journal } from '../journal/journal.ts';
import {
  believe,
  cashForDebt,
  countInTotals,
  doubt,
  doubtRecorded,
  settleDoubts,
  settleNotice,
  tellOfFinished,
  tellOfIntakeMoney,
  tellOfLateRefusal,
  tellOfOwed,
  tellOfUnneededMoney,
  tellOfUnpaid,
} from '../journal/notices.ts';
import { keepNumbers, saveSale } from '../journal/operations.ts';
import {
  asksTerminal,
  cashGiven,
  DEALS,
  type FiscalData,
  isByApp,
  nameOf,
  owedAt,
  owedParts,
  type PlannedReceipt,
  type Sale,
  sumOf,
} from '../journal/sale.ts';
import { readSale } from '../journal/stored-sale.ts';
import { tellSale } from '../journal/tell-sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findSlip, tellsOf } from './in-doubt/find-slip.ts';
import { judgeByNumbers } from './in-doubt/judge-by-numbers.ts';
import { answerBySlip } from './in-doubt/own-slip.ts';
import { toServiceDocument } from './plan-sale.ts';
import {
  giveBack,
  isLeft,
  playSale,
  type RegisterAnswer,
  resumeSale,
  type SaleEdges,
  type SaleOutcome,
} from './play-sale.ts';
import { RECENT } from './show-again.ts';

export interface TillEdges extends Pick<SaleEdges, 'openShift' | 'register' | 'askCashier'> {
  readonly journal: Journal;
  /** The connected payment terminal; it may report how far it is, and how to leave it. */
  terminal(report: ReportProgress): SaleEdges['terminal'];
  /** The journal has a new sale, and a document waits for the service. */
  onSold(sale: Sale): void;
  /** Whether the cashier reads beside the empty receipt how this sale has ended. */
  isShownAsLast(sale: Sale): boolean;
  /** The journal keeps something new for the cashier. */
  onNotice(): void;
  /** Nothing has come of the sale: its receipt can be paid again. */
  onDropped(sale: Sale): void;
  /** Puts the sale's receipt aside, together with what `drop` writes: a power cut must not come between. */
  putAside(sale: Sale, drop: Write): Promise<void>;
  /** Nobody knows yet whether the card has paid a receipt: it waits. */
  onWaiting(): void;
}

/** No cash is to change hands. */
const isByCardAlone = (sale: Sale) =>
  sale.draft !== undefined && cashGiven(sale) === 0 && sale.payments.every(({ way }) => asksTerminal(way));

/** Says how much was taken and has gone back again. */
function tellGivenBack({ payments }: Sale): string {
  const sum = payments.reduce((total, { state, sum }) => (state.kind === 'undone' ? total + sum : total), 0);
  return sum > 0 ? saleTxt('sale.given-back', { sum: priceInText(sum) }) : '';
}

/** Where the money of a return that is only recorded has still to be sent back. */
function whereOwed(sale: Sale): Pick<PaidReceipt, 'owedAt' | 'owedId'> {
  const [part] = owedParts(sale);
  if (part) return { owedAt: owedAt(part.way), owedId: part.id };
  return sale.body.isOwedToModule ? { owedAt: 'module' } : {};
}

/** What the cashier is shown of a sale that is done. */
export function toPaid(sale: Sale): PaidReceipt {
  const { direction, payments, body } = sale;
  const { document, change } = body;
  const fieldSum = (field: string) => sumOf(payments, 'field', field);
  const onCredit = sumOf(payments, 'figure', 'debt');
  return {
    isDemand: DEALS[direction].money === 'take',
    sum: onCredit || kopecks(document.sum),
    change,
    ways: onCredit
      ? undefined
      : {
          cash: fieldSum('cash'),
          noCash: fieldSum('noCash'),
          qr: fieldSum('qr'),
          giftCard: sumOf(payments, 'figure', 'prepaid') - document.prepaid,
          prepaid: document.prepaid,
        },
    ...whereOwed(sale),
    isDebt: onCredit > 0,
  };
}

/** Sells one receipt after another. A sale that breaks off, in whatever way, is found again in the journal. */
export function createTill({
  journal,
  terminal,
  onSold,
  onNotice,
  onDropped,
  onWaiting,
  putAside,
  ...outside
}: TillEdges) {
  /** The sales that this run of the program has begun: the cashier waits for their end. */
  const awaited = new Set<string>();

  /**
   * Settles when the fiscal module has answered, or lost its answer, also for receipts where the cashier's word was enough.
   */
  let late: Promise<unknown> = Promise.resolve();
  async function keepLate(sale: Sale, receipt: PlannedReceipt, coming: Promise<RegisterAnswer<FiscalData>>) {
    const answer = await coming;
    if (answer.kind === 'answered') await journal.commit(keepNumbers(sale, receipt, answer.value));
    // Nobody has paid: the receipt waits for other money, and the fiscal module registers it as it is paid then.
    if (answer.kind === 'refused' && sale.direction === 'sale' && isByApp(sale) && (await journal.mayUndo(sale))) {
      const unpaid = tellOfUnpaid(sale, receipt.total, answer.advice);
      await putAside(sale, (...aside) => journal.undo(sale, unpaid, ...aside));
      return onNotice();
    }
    if (answer.kind === 'refused') {
      await journal.commit(
        keepNumbers(sale, receipt, { fiscalParams: {}, isRefused: true }),
        tellOfLateRefusal(sale, receipt.total, answer.advice),
      );
      onNotice();
    }
    const known = (await journal.findDone(sale.id)) ?? sale;
    await journal.commit(releaseDocument(toServiceDocument(known)));
  }

  function terminalFor(report: ReportProgress): SaleEdges['terminal'] {
    const { move, ask } = terminal(report);
    return {
      async move(request) {
        const since = Date.now() - RECENT;
        const isInDoubt = (await journal.notices()).some(
          (one) => one.kind === 'doubted' && !one.slip && one.at > since,
        );
        return move({ ...request, isOnce: isInDoubt || undefined });
      },
      // Whom its last slip answers nobody has to ask.
      ask: async (request) => answerBySlip(journal, request, await ask(request)),
    };
  }

  const edgesOf = (report: ReportProgress): SaleEdges => ({
    ...outside,
    journal: {
      begin(sale) {
        tellSale('начат', sale);
        return journal.begin(sale);
      },
      save(sale, denied) {
        tellSale('продолжается', sale);
        const settled = denied ? [countInTotals(denied.id), settleNotice(denied.id)] : [];
        return journal.save(sale, ...settled, ...believe(sale));
      },
      async finish(sale, isHeard) {
        const isAwaited = awaited.has(sale.id);
        const isSeen = isAwaited || (isByCardAlone(sale) && outside.isShownAsLast(sale));
        const finished = isSeen ? [] : [tellOfFinished(sale, whereOwed(sale).owedAt)];
        const left = [
          ...tellOfUnneededMoney(sale, isAwaited),
          ...(await tellOfOwed(sale, journal.buyer)),
          ...settleDoubts(sale),
          ...believe(sale),
          ...doubt(sale),
          ...doubtRecorded(sale),
          ...(await judgeByNumbers(journal, sale)),
        ];
        const held = isHeard ? [holdDocument(sale.id)] : [];
        await journal.finish(sale, toServiceDocument(sale), ...finished, ...left, ...held);
        tellSale('завершён', sale);
      },
      async drop(sale) {
        const left = tellOfIntakeMoney(sale, awaited.has(sale.id));
        const drop: Write = (...aside) => journal.drop(sale, ...left, ...doubt(sale), ...aside);
        await (isLeft(sale) && sale.draft !== undefined ? putAside(sale, drop) : drop());
        if (left.length > 0) onNotice();
      },
      hearLate(sale, receipt, answer) {
        const heard = keepLate(sale, receipt, answer);
        late = Promise.allSettled([late, heard]);
        runInBackground(heard, 'Поздний ответ фискального модуля не записан');
      },
      async deniedReturn({ origin, sum }) {
        const doubted = (await journal.notices()).filter((notice) => notice.kind === 'doubted');
        const denied = doubted.find(
          ({ isBelieved, request }) =>
            !isBelieved &&
            request.direction !== 'take' &&
            request.sum === sum &&
            numberOf(request.origin) === numberOf(origin),
        );
        if (!denied) return undefined;
        const { id, request, at, isCompared } = denied;
        return { id, counted: { askedAt: request.askedAt ?? at, isCompared } };
      },
      async deniedReturnReceipts({ body, receipts }) {
        const { saleSyncId } = body.document;
        if (saleSyncId === undefined) return [];
        return (await journal.doubtedReceipts()).flatMap(({ id, sum, isRegistered, ...doubted }) => {
          const sale = readSale(doubted.sale);
          const isSame = sale?.body.document.saleSyncId === saleSyncId && receipts.some(({ total }) => total === sum);
          return isSame ? { id, sale, isRegistered } : [];
        });
      },
      takeOver: (sale, { id }) => journal.commit(saveSale(sale), settleNotice(id)),
      isSlipFor: ({ at }, { sum }, slip) => tellsOf(journal, slip, sum, at),
      isOldSlip: async (slip) => (await findSlip(journal, slip)) !== undefined,
    },
    terminal: terminalFor(report),
    onPrinting: () => report({ text: saleTxt('sale.may-be-printing') }),
  });

  /** `id`: the sale that the cashier is waiting for. */
  async function attempt(
    id: string | undefined,
    report: ReportProgress,
    steps: (edges: SaleEdges) => Promise<PaymentResult>,
  ): Promise<PaymentResult> {
    let isRunning = true;
    try {
      // A terminal may still answer when nobody waits for it any more.
      return await steps(edgesOf((progress) => isRunning && report(progress)));
    } catch (failure) {
      // The journal itself has failed: what it holds tells how far the sale came.
      logger.error('Продажа прервалась', failure);
      const advice = [...(isNoRoom(failure) ? [noRoomText()] : []), saleTxt('sale.broken-off')].join(' ');
      return { kind: 'unfinished', advice, goOn: (again) => finishOpen(again, id) };
    } finally {
      isRunning = false;
    }
  }

  /** A receipt brings along what was given for it; what a buyer has given for a debt stands in the journal. */
  async function withCashTaken(sale: Sale): Promise<Sale> {
    if (sale.direction !== 'debt') return sale;
    return { ...sale, cashTaken: (await cashForDebt(journal, sale.body.document.counterpartyId)).sum };
  }

  async function toResult({ sale, ...outcome }: SaleOutcome): Promise<PaymentResult> {
    if (outcome.kind === 'done') {
      onSold(sale);
      // Another customer's receipt may be on the screen: a notice tells of this one.
      if (!awaited.has(sale.id)) return { kind: 'refused', advice: '' };
      return { kind: 'done', ...toPaid(sale) };
    }
    const end = outcome.kind === 'dropped' ? 'не состоялся' : 'не завершён';
    tellSale(outcome.advice ? `${end}: ${outcome.advice}` : end, sale);
    if (outcome.kind === 'dropped' && outcome.isWaiting) {
      onWaiting();
      return { kind: 'waiting' };
    }
    if (outcome.kind === 'dropped') {
      onDropped(sale);
      const advice = [outcome.advice, tellGivenBack(sale)].filter(Boolean).join(' ');
      return { kind: 'refused', advice, isCardDeclined: outcome.isCardDeclined };
    }
    const { advice, canGiveBack } = outcome;
    const { sum, prepaid } = sale.body.document;
    const name = nameOf(sale);
    const isReturn = DEALS[sale.direction].money === 'give';
    return {
      kind: 'unfinished',
      about: `${name && `«${name}», `}${priceInText(kopecks(sum - prepaid))}`,
      advice,
      cash: isReturn ? undefined : cashGiven(sale),
      isReturn,
      goOn: (report) => finishOpen(report, sale.id),
      giveBack: canGiveBack ? (report) => giveBackOpen(report, sale) : undefined,
    };
  }

  /** By now the sale may have come to its end: then its money stays. */
  const giveBackOpen = (report: ReportProgress, sale: Sale): Promise<PaymentResult> =>
    attempt(sale.id, report, async (edges) => {
      const isOpen = (await journal.openSales()).some(({ id }) => id === sale.id);
      return isOpen ? toResult(await giveBack(sale, edges)) : finishOpen(report, sale.id);
    });

  /** Brings to its end what an earlier sale has left, in this run of the program or in one before. */
  const finishOpen = (report: ReportProgress, id?: string): Promise<PaymentResult> =>
    attempt(id, report, async (edges) => {
      let result: PaymentResult = { kind: 'refused', advice: '' };
      for (const sale of await journal.openSales()) {
        result = await toResult(await resumeSale(sale, edges, awaited.has(sale.id)));
        if (result.kind === 'unfinished') return result;
      }
      // The sale may have been written down whole, and only the database's answer was lost.
      const done = result.kind === 'refused' && id ? await journal.findDone(id) : undefined;
      return done ? toResult({ kind: 'done', sale: done }) : result;
    });

  return {
    finishOpen,
    lateAnswers: () => late,
    /** `isAwaited`: the cashier sees its end; else a notice tells of it. */
    sell(sale: Sale, report: ReportProgress, isAwaited = true) {
      if (isAwaited) awaited.add(sale.id);
      return attempt(sale.id, report, async (edges) => toResult(await playSale(await withCashTaken(sale), edges)));
    },
  };
}
