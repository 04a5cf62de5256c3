import { type ServiceCashMove, type ServiceDocument, ServicePath } from '#api/contract.ts';
import { mayBePrinting } from '#fiscal/errors.ts';
import { fromKopecks, type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { formatPrice, priceInText } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { AskCashier, Question } from '../../ask-cashier.ts';
import { type CashPurpose, purposeOf } from '../../journal/cash-purpose.ts';
import type { Statement } from '../../journal/database.ts';
import { insertDocument } from '../../journal/documents.ts';
import type { Journal } from '../../journal/journal.ts';
import { answerNotice } from '../../journal/notices.ts';
import { type NotedDrawer, type Operation, removeOperation, saveOperation } from '../../journal/operations.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import { untilPrinted } from '../register/until-printed.ts';
import type { ShiftEdges, ShiftRegister } from './shift-manager.ts';

interface CashMove extends Operation {
  readonly kind: 'cash-in' | 'cash-out';
  readonly obj: {
    readonly comment: string;
    readonly purpose?: CashPurpose;
    /** The notice of the money that goes back to a customer by this cash move. */
    readonly noticeId?: string;
    readonly cashierId: string;
    readonly drawerBefore?: Kopecks;
    /** The fiscal storage of the fiscal register that was asked: the drawer of another one says nothing of this cash. */
    readonly storage?: string;
  };
}

export interface CashMoveTerms {
  readonly purpose?: CashPurpose;
  /** Prints a document of the fiscal register that moves the cash, in place of a mere payment. */
  printDocument?(cashier: { readonly name: string }): Promise<unknown>;
  /** The notice that is answered as soon as the cash is booked. */
  readonly noticeId?: string;
}

interface DrawerEdges {
  readonly journal: Pick<Journal, 'cashMoved' | 'isNew' | 'bookedSince' | 'drawer' | 'note' | 'openCashMoves'>;
  readonly register: ShiftRegister;
  commit(...statements: Statement[]): Promise<void>;
  /** The id of the shift that runs; empty between two shifts. */
  shiftId(): string;
  /** The fields that the service wants of each document, in the shift that runs. */
  document(id: string, at: number): ServiceDocument;
  readonly askCashier: AskCashier;
  askSum(question: Question): Promise<Kopecks | undefined>;
  tell: ShiftEdges['tell'];
}

const tell = (step: string, { id, kind, cash, obj: { comment, cashierId } }: CashMove) =>
  logger.info(`${kind === 'cash-in' ? 'Внесение' : 'Изъятие'} ${formatPrice(Math.abs(cash))}: ${step}`, {
    id,
    comment,
    cashierId,
  });

/**
 * The cash beside the sales. Each move is written down before the fiscal register is asked for it, and found out
 * afterwards.
 */
export function createDrawer({
  journal,
  register,
  commit,
  shiftId,
  document,
  askCashier,
  askSum,
  tell: tellCashier,
}: DrawerEdges) {
  async function toldByRegister(): Promise<{ drawer?: Kopecks; storage?: string; isFinal?: boolean }> {
    if (!register.tellsState()) return {};
    const { cashInDrawer, fiscalParams, isFinal } = await register.send('memstate');
    const drawer = cashInDrawer === undefined ? undefined : toKopecks(cashInDrawer);
    return { drawer, storage: fiscalParams.fnNumber, isFinal };
  }

  /** What the fiscal register tells of its drawer once the cash is booked, or can no longer be. */
  const toldAfter = (before: Kopecks | undefined, isPrinting: boolean) =>
    untilPrinted(
      toldByRegister,
      ({ drawer, isFinal }) => !isPrinting || isFinal === true || drawer !== before || before === undefined,
    );

  /** Whether the fiscal register has booked the cash: its own drawer tells, or the paper that the cashier sees. */
  async function isBooked({ cash, kind, shiftId, obj }: CashMove, isPrinting: boolean): Promise<boolean> {
    // The module of Uzbekistan books no cash.
    if (!register.tellsState()) return true;
    const { drawerBefore } = obj;
    const { drawer, storage } = await toldAfter(drawerBefore, isPrinting);
    const now = obj.storage && obj.storage !== storage ? undefined : drawer;
    if (now !== undefined && now === drawerBefore) return false;
    // The fiscal register has said why not, and doesn't count its drawer.
    if (now === undefined && !isPrinting) return false;
    if (now !== undefined && drawerBefore !== undefined && now === drawerBefore + cash) return true;
    const sum = priceInText(Math.abs(cash));
    const same = (await journal.cashMoved(kind, shiftId)).filter(({ sum }) => sum === Math.abs(cash));
    const answer = await askCashier({
      title: coreTxt(kind === 'cash-in' ? 'shift.was-cash-in-printed' : 'shift.was-cash-out-printed', { sum }),
      text: coreTxt(same.length > 0 ? 'shift.same-before' : 'shift.look-at-paper', { count: same.length + 1 }),
      yes: coreTxt('shift.printed'),
      no: coreTxt('shift.not-printed'),
    });
    if (answer === undefined) throw new Error(coreTxt('shift.cash-unclear'));
    return answer;
  }

  /** `answer`: what the fiscal register has said of the move; absent while it may be printing. */
  async function settleMove(move: CashMove, answer?: 'booked' | 'refused'): Promise<boolean> {
    if (answer !== 'booked' && !(await isBooked(move, answer === undefined))) {
      await commit(removeOperation(move.id));
      tell('не состоялось', move);
      return false;
    }
    const { id, at, cash, kind, obj } = move;
    const body: ServiceCashMove = {
      ...document(id, at),
      cashierId: obj.cashierId,
      sum: Math.abs(cash),
      description: obj.comment,
    };
    const type = kind === 'cash-in' ? ServicePath.cashIn : ServicePath.cashOut;
    const answered = obj.noticeId === undefined ? [] : [answerNotice(obj.noticeId)];
    await commit(saveOperation({ ...move, state: 'done' }), insertDocument({ id, type, body }), ...answered);
    tell('проведено', move);
    return true;
  }

  /** Notes what came or went past this journal, and where the fiscal register's drawer stands now. */
  async function note(cash: Kopecks, drawer: NotedDrawer) {
    const balance = {
      id: appRandomUUID(),
      shiftId: shiftId(),
      kind: 'balance',
      state: 'done',
      at: Date.now(),
    } as const;
    await commit(saveOperation({ ...balance, cash, noncash: kopecks(0), obj: drawer }));
  }

  /** Books what another account has sold at this fiscal register since its drawer was looked at last. */
  async function takeOthers() {
    // Without a fiscal register that tells its drawer, the journal would be read from its first sale on.
    if (!register.tellsState()) return;
    const before = await journal.bookedSince();
    const { drawer, storage } = await toldByRegister();
    const { noted, cash, upTo, pending, wasReplaced, isUnderWay } = await journal.bookedSince();
    // A receipt that is just being printed is counted in one of the two drawers alone.
    if (drawer === undefined || isUnderWay || before.isUnderWay || before.upTo !== upTo) return;
    // A fiscal register that comes back has missed what another one has booked in its place.
    const isKnown = noted.drawer !== undefined && noted.storage === storage && !wasReplaced;
    const change = kopecks(isKnown ? drawer - noted.drawer - cash : 0);
    if (isKnown && change === 0 && cash === 0) return;
    const hasCome = change === noted.coming;
    const others = hasCome ? kopecks(0) : change;
    await note(others, { drawer, storage, upTo, pending, coming: isKnown && !hasCome ? noted.coming : undefined });
    if (others !== 0) logger.info(`Без этой учётной записи ящик изменился на ${formatPrice(others)}`);
  }

  /**
   * The fiscal register pays out only what it has booked itself. Cash that was taken without it lies in the drawer already:
   * it books that first, and nobody has put anything in.
   */
  async function bookMissing(sum: Kopecks, cashier: { readonly name: string }) {
    if (!register.tellsState()) return;
    const { coming, drawer: before } = (await journal.bookedSince()).noted;
    const { drawer, storage } = await (coming ? toldAfter(before, true) : toldByRegister());
    if (drawer === undefined || sum <= drawer) return;
    await takeOthers();
    const { noted, upTo, pending } = await journal.bookedSince();
    if (noted.drawer !== drawer || noted.storage !== storage) return;
    const missing = kopecks((await journal.drawer()) - drawer);
    // Written down before the cash is booked, wherever the program ends: nobody else has put it in.
    await note(kopecks(0), { drawer, storage, upTo, pending, coming: missing });
    const cash = { value: fromKopecks(missing).toFixed(2), cashier, isOutcome: false };
    const failure = await register.attempt(() => register.send('cash', { cash }));
    const isPrinting = failure !== undefined && mayBePrinting(failure);
    const now = await toldAfter(drawer, isPrinting);
    await takeOthers();
    if (failure !== undefined && now.drawer === drawer) {
      // What was refused doesn't come late: the next customer isn't held up for that.
      if (!isPrinting) await note(kopecks(0), { ...(await journal.bookedSince()).noted, coming: undefined });
      throw failure;
    }
    tellCashier(coreTxt('drawer.booked', { sum: priceInText(missing) }), false);
  }

  /** Each takes back the message that asks the cashier to enter a lost move again. */
  const lost: Record<CashMove['kind'], (() => void)[]> = { 'cash-in': [], 'cash-out': [] };

  function tellEnd(kind: CashMove['kind'], sum: Kopecks, isDone: boolean) {
    const text = coreTxt(`shift.${kind}-${isDone ? 'done' : 'lost'}`, { sum: priceInText(sum) });
    const takeBack = tellCashier(text, !isDone);
    if (!isDone) lost[kind].push(takeBack);
  }

  return {
    bookMissing,
    tellEnd,

    async settle() {
      for (const move of (await journal.openCashMoves()) as CashMove[]) {
        const isDone = await settleMove(move);
        const { kind, cash, obj } = move;
        // Cash that opens or closes a shift, or answers a notice, is told of there.
        if (obj.noticeId || purposeOf(obj)) continue;
        tellEnd(kind, kopecks(Math.abs(cash)), isDone);
      }
    },

    /**
     * Learns what lies in the drawer: another computer or account may have moved cash. What the fiscal register doesn't
     * tell before the first money of this database the cashier is asked for, where that `mayBeAsked`.
     */
    async count(mayBeAsked: boolean) {
      if (!(await journal.isNew())) return takeOthers();
      const question = { title: coreTxt('drawer.count'), text: coreTxt('drawer.why'), yes: coreTxt('drawer.counted') };
      const { drawer, storage } = await toldByRegister();
      const cash = drawer ?? (mayBeAsked ? await askSum(question) : undefined);
      if (cash === undefined) return;
      await note(cash, { drawer, storage, upTo: 0 });
      logger.info(`В кассе до первой операции: ${formatPrice(cash)}`);
    },

    async move(
      kind: CashMove['kind'],
      sum: Kopecks,
      comment: string,
      cashier: { readonly name: string },
      { printDocument, noticeId, purpose }: CashMoveTerms = {},
    ) {
      for (const takeBack of lost[kind].splice(0)) takeBack();
      const id = appRandomUUID();
      const at = Date.now();
      const { shiftId, cashierId } = document(id, at);
      const { drawer: drawerBefore, storage } = await toldByRegister();
      const move: CashMove = {
        ...{ id, shiftId, kind, state: 'open', at },
        cash: (kind === 'cash-in' ? sum : -sum) as Kopecks,
        noncash: kopecks(0),
        obj: { comment, purpose, noticeId, cashierId, drawerBefore, storage },
      };
      tell('начато', move);
      await journal.note(move);
      const cash = { value: fromKopecks(sum).toFixed(2), cashier, isOutcome: kind === 'cash-out' };
      const print = () => (printDocument ? printDocument(cashier) : register.send('cash', { cash }));
      const failure = await register.attempt(print);
      const answer = failure === undefined ? 'booked' : mayBePrinting(failure) ? undefined : 'refused';
      if (!(await settleMove(move, answer))) throw failure;
    },
  };
}
