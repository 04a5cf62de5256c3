import { completeReference } from '#fiscal/complete-reference.ts';
import { findReceipt, isOfAnother, type ReceiptTrace } from '#fiscal/find-receipt.ts';
import type { FiscalReceiptRecord, MemoryState } from '#fiscal/records.ts';
import type { MoveAnswer, MoveRequest, SaleTerminal, TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { paymentTxt } from '#payments/texts.ts';
import { fromKopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { within } from '#shared/utils/within.ts';
import {
  asksTerminal,
  cardRecorded,
  DEALS,
  type Denial,
  type FiscalData,
  hasMoneyMoved,
  isByApp,
  type Payment,
  type PaymentState,
  type PlannedReceipt,
  type PrintState,
  type Sale,
} from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { askBoth, askUntilKnown, tellsMore } from './in-doubt/ask-both.ts';
import { untilPrinted } from './register/until-printed.ts';

/**
 * What the fiscal register answers. After `failed` the work may be done all the same: the register's last document tells.
 */
export type RegisterAnswer<T> = { readonly kind: 'answered'; readonly value: T } | Unanswered;

/** `refused`: nothing is done. */
type Unanswered = { readonly kind: 'failed' | 'refused'; readonly advice: string };

/** What only a person at the till can see. */
export type Question =
  /**
   * `slip`: the terminal's last slip; absent where that is another operation's, or the terminal `isSilent`. `isUnseen`: it
   * still shows that other one after the cashier's yes. `refusal`: what the terminal has said when it didn't give money back
   * that may be back already.
   */
  | {
      readonly kind: 'money-moved';
      readonly request: MoveRequest;
      readonly slip?: string;
      readonly isSilent?: boolean;
      readonly isUnseen?: boolean;
      readonly refusal?: string;
    }
  /** Whether the cashier has given back what the register can't; `advice` tells where. */
  | { readonly kind: 'given-by-hand'; readonly request: MoveRequest; readonly advice: string }
  /** Whether a terminal that the register doesn't know has taken the sum. */
  | { readonly kind: 'card-approved'; readonly total: Payment['sum'] }
  | ({ readonly kind: 'receipt-printed' } & AboutReceipt)
  /** An application may have paid: the fiscal module moves its money together with the receipt. */
  | ({ readonly kind: 'app-moved' } & AboutReceipt);

interface AboutReceipt {
  readonly total: Payment['sum'];
  readonly isReturn: boolean;
  /** What the fiscal module has said to a return that it may have registered before. */
  readonly refusal?: string;
  /** The module may still answer: a cashier who sees already that the receipt is there needn't wait for that. */
  readonly isEarly?: true;
  /**
   * The number of the fiscal register's last document before this receipt. Some registers count receipts alone: this
   * receipt's number needn't be the next.
   */
  readonly numberBefore?: number;
  /** Another fiscal register has taken the place of the one that was to print it. */
  readonly isOfFormer?: boolean;
}

/** Everything outside that a sale touches. Each of these may do its work and lose the answer. */
export interface SaleEdges {
  readonly journal: {
    /** Settles, like the others, when the sale is safe on the disk. */
    begin(sale: Sale): Promise<void>;
    /** `denied`: this attempt has given the money back, and isn't in doubt any more. */
    save(sale: Sale, denied?: DeniedMove): Promise<void>;
    /**
     * Writes the sale, the drawer and the document for the service, in one transaction. `isHeard`: `hearLate` comes next.
     */
    finish(sale: Sale, isHeard: boolean): Promise<void>;
    /** A receipt that waits for the terminal is put aside by the same write. */
    drop(sale: Sale): Promise<void>;
    /** Keeps what the module will say of a receipt whose sale was finished by the cashier's word; nobody waits for it. */
    hearLate(sale: Sale, receipt: PlannedReceipt, answer: Promise<RegisterAnswer<FiscalData>>): void;
    /**
     * The first attempt to give this payment back of which only the cashier has told that no money went. Any later one may
     * have given it once more, and stays in doubt.
     */
    deniedReturn(request: MoveRequest): Promise<DeniedMove | undefined>;
    /**
     * Earlier attempts at a return that the fiscal module refuses now, where only the cashier has told that they came to
     * nothing.
     */
    deniedReturnReceipts(sale: Sale): Promise<readonly DeniedReturn[]>;
    /** Keeps the return as that earlier attempt has made it, which is in doubt no more. */
    takeOver(sale: Sale, denied: DeniedReturn): Promise<void>;
    /** Whether the terminal's last slip tells anything of what this sale has asked for. */
    isSlipFor(sale: Sale, request: MoveRequest, slip: string): Promise<boolean>;
    /** Whether the terminal has shown this slip for another operation. */
    isOldSlip(slip: string): Promise<boolean>;
  };
  readonly terminal: SaleTerminal;
  /**
   * Answers the id of our open shift. For a receipt the fiscal register's shift is open, too, and young enough to print.
   */
  openShift(isPrinting: boolean): Promise<RegisterAnswer<string>>;
  readonly register: {
    /** Whether the fiscal register can print this receipt at all. */
    check(record: FiscalReceiptRecord): Promise<RegisterAnswer<void>>;
    /** `returnedId`: the sale that a return takes back. */
    print(record: FiscalReceiptRecord, returnedId?: string): Promise<RegisterAnswer<FiscalData>>;
    recall(): Promise<RegisterAnswer<MemoryState>>;
    /** Only asks: answers nothing where the shift has to be opened first. */
    askReady(): Promise<RegisterAnswer<ReadyRegister | undefined>>;
  };
  /** The fiscal register may still be printing: the cashier is told what is being waited for. */
  readonly onPrinting: () => void;
  /** Answers nothing while the cashier can't tell. */
  readonly askCashier: (question: Question, sale: Sale, withdrawn?: AbortSignal) => Promise<boolean | undefined>;
}

/** `id`: that of the notice of its doubt. `counted`: what tells in which of the terminal's totals its money stands. */
type DeniedMove = { readonly id: string; readonly counted: Pick<Payment, 'askedAt' | 'isCompared'> };

/** `id`: that of the notice of its doubt. `isRegistered`: the number of a later receipt has told that this one is there. */
type DeniedReturn = { readonly id: string; readonly sale: Sale; readonly isRegistered?: true };

/** Our open shift, and what the fiscal register remembers before the next receipt. */
type ReadyRegister = { readonly shiftId: string; readonly memory: MemoryState };

export type SaleOutcome =
  | { readonly kind: 'done'; readonly sale: Sale }
  /** No money, no receipt: the cashier may pay again, in any way. */
  | {
      readonly kind: 'dropped';
      readonly sale: Sale;
      readonly advice: string;
      /** The card may have paid all the same: its receipt waits for the terminal. */
      readonly isWaiting?: true;
      /** The cashier has said that the other terminal took nothing. */
      readonly isCardDeclined?: true;
    }
  /** Money has moved or may have, and something is missing: `resumeSale` goes on, `giveBack` goes back. */
  | {
      readonly kind: 'open';
      readonly sale: Sale;
      readonly advice: string;
      readonly canGiveBack: boolean;
    };

/**
 * What became of the money, by the terminal's word or the cashier's; what stays in doubt is told as in the payment's own
 * state.
 */
type SettledMove =
  | Exclude<MoveAnswer, { kind: 'moved' | 'refused' }>
  /** `denied`: the earlier attempt that has moved the money. */
  | (Pick<Extract<PaymentState, { kind: 'moved' }>, 'kind' | 'slip'> &
      Pick<Denial, 'isLeft'> & { readonly denied?: DeniedMove })
  | (Extract<MoveAnswer, { kind: 'refused' }> & Extract<PaymentState, { kind: 'refused' }>);

type PrintResult = { readonly kind: 'printed' } | { readonly kind: 'absent' | 'unclear'; readonly advice: string };

/**
 * What a card pays can wait for the terminal, whatever else has paid a part of the receipt. Where money goes back, only a
 * receipt can be finished later.
 */
export const canWait = ({ draft }: Sale, { direction }: MoveRequest): boolean =>
  direction === 'take' || draft !== undefined;

/**
 * The receipt waits until the terminal tells. What a sale was to give back counts as given, and the terminal's totals tell
 * whether it was.
 */
const leave = ({ direction }: MoveRequest, slipThen?: string): SettledMove =>
  direction === 'undo'
    ? { kind: 'moved', isLeft: true }
    : { kind: 'refused', advice: '', isDoubted: true, isLeft: true, slipThen };

/** The cashier can't tell whether the card has paid, or got its money back: nobody is asked any more, and the receipt waits. */
export const isLeft = ({ payments }: Sale): boolean => payments.some(({ state }) => 'isLeft' in state && state.isLeft);

/** Whether a card is asked for money, here or at a terminal that the register doesn't know. */
const takesCard = (sale: Sale): boolean => sale.payments.some(({ way }) => asksTerminal(way)) || cardRecorded(sale) > 0;

/** Plays a new sale to its end. */
export async function playSale(sale: Sale, edges: SaleEdges): Promise<SaleOutcome> {
  // Asks the fiscal register while the sale is written to the disk. Only where it prints next, not after a card: the
  // question changes nothing.
  const isPrintedNext = sale.receipts.length > 0 && !takesCard(sale);
  const ready = isPrintedNext ? edges.register.askReady() : undefined;
  await edges.journal.begin(sale);
  return new SaleRun(sale, edges, ready).forward();
}

/**
 * Goes on with a sale that was left open, by a fault or by the end of the program. `isAwaited`: its customer stands there and
 * has paid, also in cash.
 */
export async function resumeSale(sale: Sale, edges: SaleEdges, isAwaited: boolean): Promise<SaleOutcome> {
  const run = new SaleRun(sale, edges, undefined, isAwaited);
  const states = sale.payments.map(({ state }) => state.kind);
  if (states.includes('undoing') || states.includes('refused') || states.includes('undone')) return run.back('');
  const asked = states.includes('asked');
  if (!asked && !hasMoneyMoved(sale) && sale.receipts.every(({ state }) => state.kind === 'planned'))
    return run.drop('');
  return run.forward();
}

/** Gives the customer's money back instead of going on; only for an outcome that says it can be done. */
export function giveBack(sale: Sale, edges: SaleEdges): Promise<SaleOutcome> {
  return new SaleRun(sale, edges).back('');
}

/** What the fiscal register's memory tells of a receipt that it has printed. */
function fiscalOf(before: ReceiptTrace, after: MemoryState, total: Payment['sum']): FiscalData {
  if (isOfAnother(before, after)) return { fiscalParams: before.fiscalParams ?? {} };
  const { lastReceipt: last, fiscalParams } = after;
  // A fiscal register that names only the receipt before, or none, leaves this one without numbers.
  if (!last || last.fiscalSign === before.lastReceipt?.fiscalSign) return { fiscalParams };
  const fiscalDateTime = last.fiscalDateTime ?? fiscalParams.fiscalDocumentDateTime;
  return { lastdoc: completeReference({ ...last, fiscalDateTime }, fromKopecks(total).toFixed(2)), fiscalParams };
}

/**
 * The sale with the receipt that the module has of an earlier attempt: number and money are as they were then, the goods
 * those of now.
 */
function asMadeBefore(sale: Sale, { sale: before, isRegistered }: DeniedReturn): Sale {
  const { payments, receipts, body } = before;
  const { name, cash, noCash, qr } = body.document;
  return {
    ...sale,
    payments,
    receipts: sale.receipts.map((receipt, index) => ({
      ...receipt,
      record: receipts[index]!.record,
      // Where the number of a later receipt has told of this one, it must not count as missing once more.
      state: { kind: 'printed', fiscal: { fiscalParams: {}, isRefused: isRegistered } },
    })),
    body: { ...sale.body, document: { ...sale.body.document, name, cash, noCash, qr } },
  };
}

/**
 * The codes of applications that were to pay, and the cashier has seen nothing of it. When the module refuses such a code
 * now, it may have paid before.
 */
const unseen = new Set<string | undefined>();

const codeOf = ({ record }: PlannedReceipt) => record.receiptDetails?.qrToken;

/** The attempt to give money back, where only the cashier has told that it came to nothing. */
const deniedBy = ({ isDoubted, isForgotten, slipThen }: SettledMove & { kind: 'refused' }, id: string) =>
  isDoubted && { id, isForgotten, slipThen };

/** Milliseconds after which the cashier may tell what the fiscal module hasn't told yet, and is asked again. */
const EARLY = 12_000;

/** One sale on its way. Whatever it is about to ask for stands on the disk before. */
class SaleRun {
  private sale: Sale;
  /** Receipts that the cashier has seen before the module has answered. */
  private readonly seenEarly: {
    readonly receipt: PlannedReceipt;
    readonly answer: Promise<RegisterAnswer<FiscalData>>;
  }[] = [];
  private readonly edges: SaleEdges;
  private ready: ReturnType<SaleEdges['register']['askReady']> | undefined;
  private readonly isAwaited: boolean;

  /** `ready`: what the fiscal register was asked already, for the first receipt. */
  constructor(sale: Sale, edges: SaleEdges, ready?: SaleRun['ready'], isAwaited = false) {
    this.sale = sale;
    this.edges = edges;
    this.ready = ready;
    this.isAwaited = isAwaited;
  }

  async forward(): Promise<SaleOutcome> {
    const stopped =
      (await this.checkRegister()) ??
      (await this.hearApproval()) ??
      (await this.moveMoney()) ??
      (await this.printReceipts());
    if (stopped) return stopped;
    await this.edges.journal.finish(this.sale, this.seenEarly.length > 0);
    for (const { receipt, answer } of this.seenEarly) this.edges.journal.hearLate(this.sale, receipt, answer);
    return { kind: 'done', sale: this.sale };
  }

  /** Undoes every card payment, then forgets the sale. */
  async back(advice: string): Promise<SaleOutcome> {
    for (const payment of this.sale.payments) {
      const { state } = payment;
      if (!asksTerminal(payment.way) || (state.kind !== 'moved' && state.kind !== 'undoing')) continue;
      const denied = state.kind === 'moved' ? state.deniedUndo : undefined;
      const id = state.kind === 'undoing' ? state.id : (denied?.id ?? appRandomUUID());
      const { sum, askedAt } = payment;
      const request: MoveRequest = { id, sum, direction: 'undo', origin: state.slip, askedAt };
      const isNew = state.kind === 'moved';
      if (isNew) await this.setPayment(payment, { kind: 'undoing', id, slip: state.slip });
      const answer = await this.settle(request, isNew);
      if (answer.kind === 'unknown') return this.open(answer.advice);
      if (answer.kind === 'refused') {
        const deniedUndo = deniedBy(answer, id) ?? denied;
        await this.setPayment(payment, { kind: 'moved', slip: state.slip, deniedUndo });
        return this.open(answer.advice);
      }
      await this.setUndone(payment, answer);
    }
    // What a customer has paid by QR code stays ours to register: it waits for the next attempt.
    return hasMoneyMoved(this.sale) ? this.open(advice) : this.drop(advice);
  }

  async drop(advice: string): Promise<Extract<SaleOutcome, { kind: 'dropped' }>> {
    await this.edges.journal.drop(this.sale);
    return { kind: 'dropped', sale: this.sale, advice, isWaiting: isLeft(this.sale) || undefined };
  }

  private async open(advice: string): Promise<SaleOutcome> {
    await this.edges.journal.save(this.sale);
    const { direction, payments } = this.sale;
    const canGiveBack =
      DEALS[direction].money === 'take' &&
      this.isUnprinted() &&
      payments.some(({ way, state }) => asksTerminal(way) && state.kind === 'moved');
    return { kind: 'open', sale: this.sale, advice, canGiveBack };
  }

  /**
   * Whether the fiscal register has no receipt of the sale: a printed one is undone by a return, not by giving money back.
   */
  private isUnprinted(): boolean {
    return this.sale.receipts.every(({ state }) => state.kind === 'planned');
  }

  /** Nobody was asked for anything yet: later a sale whose card was recorded alone may have a receipt that is printed. */
  private isNew(): boolean {
    return this.isUnprinted() && this.sale.payments.every(({ state }) => state.kind === 'planned');
  }

  private async commit(change: Partial<Sale>, denied?: DeniedMove): Promise<void> {
    const next = { ...this.sale, ...change };
    await this.edges.journal.save(next, denied);
    this.sale = next;
  }

  private setPayment(
    { id }: Payment,
    state: PaymentState,
    news: Pick<Payment, 'askedAt' | 'isCompared'> = {},
    denied?: DeniedMove,
  ): Promise<void> {
    const payments = this.sale.payments.map((part) => (part.id === id ? { ...part, ...news, state } : part));
    return this.commit({ payments }, denied);
  }

  private setUndone(payment: Payment, { slip, isLeft, denied }: SettledMove & { kind: 'moved' }): Promise<void> {
    return this.setPayment(payment, { kind: 'undone', slip, isLeft }, {}, denied);
  }

  private withReceipt({ id }: PlannedReceipt, state: PrintState) {
    const change = (part: PlannedReceipt) => ({ ...part, state: { former: part.state.former, ...state } });
    return { receipts: this.sale.receipts.map((part) => (part.id === id ? change(part) : part)) };
  }

  /** The printed receipt goes to the disk with the next step: until then the fiscal register's memory tells the same. */
  private keepPrinted(receipt: PlannedReceipt, fiscal: FiscalData): PrintResult {
    this.sale = { ...this.sale, ...this.withReceipt(receipt, { kind: 'printed', fiscal }) };
    return { kind: 'printed' };
  }

  /** The receipt may be gone when the question is asked again: what the cashier has seen goes to the disk at once. */
  private async keepSeen(receipt: PlannedReceipt, fiscal: FiscalData, before?: ReceiptTrace): Promise<PrintResult> {
    const former = before && { former: { ...before, isSeen: true } as const };
    await this.commit(this.withReceipt(receipt, { kind: 'printed', fiscal, ...former }));
    return { kind: 'printed' };
  }

  /** Moves the money once for a new request; without an answer asks the terminal what became of it, then the cashier. */
  private async settle(request: MoveRequest, isNew: boolean): Promise<SettledMove> {
    const answer = isNew ? await this.edges.terminal.move(request) : undefined;
    if (answer?.kind === 'refused' && request.direction !== 'take') return this.unlessBack(request, answer);
    if (answer && answer.kind !== 'unknown') return answer;
    // After a power cut nobody knows whether this customer is still there: the next one must not wait for that card.
    const isOnce = (!isNew && !this.isAwaited && canWait(this.sale, request)) || undefined;
    const askTerminal = () => this.edges.terminal.ask({ ...request, isOnce });
    let known = answer?.isLeft || answer?.isByHand ? answer : await askTerminal();
    if (known.kind === 'unknown' && known.isByHand) return this.giveByHand(request, known);
    let isUnseen = false;
    while (known.kind === 'unknown') {
      if (known.isLeft && canWait(this.sale, request)) return leave(request);
      const { advice, lastSlip } = known;
      const slip = await this.ownSlip(request, lastSlip);
      const question = {
        kind: 'money-moved',
        request,
        slip: slip?.receiptData,
        isSilent: !lastSlip,
        isUnseen,
      } as const;
      const { moved, later } = await askBoth(known, askTerminal, (withdrawn) =>
        this.edges.askCashier(question, this.sale, withdrawn),
      );
      const slipThen = slip?.receiptData;
      // Nobody has to guess in front of the next customer: the terminal may tell later.
      if (!later && canWait(this.sale, request)) return leave(request, slipThen);
      // The cashier has left the question. Beside a slip the advice must say whose it is.
      if (!later) return { kind: 'unknown', advice: answer?.advice ?? (lastSlip ? saleTxt('money.look') : advice) };
      // The cashier has told that the money has moved. A slip that speaks for this payment speaks for no other.
      if (moved && later.kind === 'unknown') {
        const slip = await this.ownSlip(request, later.lastSlip ?? lastSlip);
        // A terminal that has moved it would show that by now: one hasty yes doesn't outweigh its word.
        const isShown = slip && !(await this.edges.journal.isOldSlip(slip.receiptData ?? ''));
        if (isUnseen || isShown || !later.lastSlip) return { kind: 'moved', slip };
        isUnseen = true;
        known = later;
        continue;
      }
      if (later.kind === 'unknown' && !tellsMore(later, known)) {
        const advice = saleTxt(request.direction === 'take' ? 'money.maybe-taken' : 'return.maybe-back');
        const isForgotten = later.isUnderWay ? undefined : true;
        return { kind: 'refused', advice, isDoubted: true, isForgotten, slipThen };
      }
      // The cashier hadn't seen that slip when saying no: the question is asked again beside it.
      known = later;
    }
    return known;
  }

  /** The terminal has no part in it until the evening, when its totals show whether the cashier was right. */
  private async giveByHand(request: MoveRequest, unknown: MoveAnswer & { kind: 'unknown' }): Promise<SettledMove> {
    const question = { kind: 'given-by-hand', request, advice: unknown.advice } as const;
    const isGiven = await this.edges.askCashier(question, this.sale);
    if (isGiven === undefined) return unknown;
    return isGiven ? { kind: 'moved' } : { kind: 'refused', advice: '', isDoubted: true, isForgotten: true };
  }

  private async ownSlip(request: MoveRequest, slip?: TerminalSlip): Promise<TerminalSlip | undefined> {
    const isOwn = slip && (await this.edges.journal.isSlipFor(this.sale, request, slip.receiptData ?? ''));
    return isOwn ? slip : undefined;
  }

  /** A terminal also refuses to give back what is back already: by an attempt that seemed to fail, or from its own menu. */
  private async unlessBack(request: MoveRequest, refusal: SettledMove & { kind: 'refused' }): Promise<SettledMove> {
    const { terminal, journal, askCashier } = this.edges;
    const denied = await journal.deniedReturn(request);
    if (request.direction === 'give' && !denied) return refusal;
    const now = await terminal.ask(request);
    if (now.kind === 'moved') return now;
    const slip = now.kind === 'unknown' ? await this.ownSlip(request, now.lastSlip) : undefined;
    const question = { kind: 'money-moved', request, slip: slip?.receiptData, refusal: refusal.advice } as const;
    if (!(await askCashier(question, this.sale))) return refusal;
    return { kind: 'moved', slip, denied };
  }

  /** A card isn't charged for a receipt that can't be printed. */
  private async checkRegister(): Promise<SaleOutcome | undefined> {
    const { receipts } = this.sale;
    if (!this.isNew() || !takesCard(this.sale)) return undefined;
    const shift = await this.edges.openShift(receipts.length > 0);
    if (shift.kind !== 'answered') return this.drop(shift.advice);
    for (const { record } of receipts) {
      const check = await this.edges.register.check(record);
      if (check.kind !== 'answered') return this.drop(check.advice);
    }
    return undefined;
  }

  /** What a terminal that the register doesn't know has said, only the cashier can tell. */
  private async hearApproval(): Promise<SaleOutcome | undefined> {
    const total = cardRecorded(this.sale);
    if (total === 0 || !this.isNew()) return undefined;
    if (await this.edges.askCashier({ kind: 'card-approved', total }, this.sale)) return undefined;
    return { ...(await this.drop('')), isCardDeclined: true };
  }

  /** Asks the terminal for each card payment; an outcome when the sale can't go on to its receipt. */
  private async moveMoney(): Promise<SaleOutcome | undefined> {
    const direction = DEALS[this.sale.direction].money;
    for (const payment of this.sale.payments) {
      if (!asksTerminal(payment.way)) continue;
      if (payment.state.kind === 'moved') {
        const stopped = await this.lookForUndone(payment, payment.state);
        if (stopped) return stopped;
        continue;
      }
      const { id, sum, origin } = payment;
      const isNew = payment.state.kind !== 'asked';
      const askedAt = isNew ? Date.now() : payment.askedAt;
      if (isNew) await this.setPayment(payment, { kind: 'asked' }, { askedAt });
      const request: MoveRequest = { id, sum, direction, origin, askedAt };
      const answer = await this.settle(request, isNew);
      if (answer.kind === 'unknown') return this.open(answer.advice);
      if (answer.kind === 'refused') {
        const { advice, ...state } = answer;
        await this.setPayment(payment, state);
        return this.back(advice);
      }
      const { slip, denied } = answer;
      await this.setPayment(payment, { kind: 'moved', slip }, denied?.counted, denied);
    }
    return undefined;
  }

  /** The money of these goods may be with the customer again: before the goods go the terminal is asked once more. */
  private async lookForUndone(
    payment: Payment,
    { slip, deniedUndo }: PaymentState & { kind: 'moved' },
  ): Promise<SaleOutcome | undefined> {
    if (!deniedUndo || deniedUndo.isForgotten || !this.isUnprinted()) return undefined;
    const { sum, askedAt } = payment;
    const request: MoveRequest = { id: deniedUndo.id, sum, direction: 'undo', origin: slip, askedAt };
    const answer = await this.settle(request, false);
    if (answer.kind === 'unknown') return this.open(answer.advice);
    if (answer.kind === 'refused') {
      await this.setPayment(payment, { kind: 'moved', slip, deniedUndo: deniedBy(answer, request.id) });
      return undefined;
    }
    await this.setUndone(payment, answer);
    return this.back('');
  }

  private async printReceipts(): Promise<SaleOutcome | undefined> {
    if (this.sale.receipts.length === 0) {
      const shift = await this.edges.openShift(false);
      if (shift.kind !== 'answered') return this.stop(shift.advice);
      this.sale = { ...this.sale, shiftId: shift.value };
    }
    for (const receipt of this.sale.receipts) {
      if (receipt.state.kind === 'printed') continue;
      let result =
        receipt.state.kind === 'printing'
          ? await this.lookForLeft(receipt, receipt.state)
          : await this.printReceipt(receipt);
      // The receipt was found unprinted later: where money has moved, it is printed now.
      if (result.kind === 'absent' && receipt.state.kind === 'printing' && (this.isAwaited || this.hasBegun())) {
        result = await this.printReceipt(receipt);
      }
      if (result.kind === 'printed') continue;
      return result.kind === 'absent' ? this.stop(result.advice) : this.open(result.advice);
    }
    return undefined;
  }

  private stop(advice: string): Promise<SaleOutcome> {
    return this.hasBegun() ? this.open(advice) : this.drop(advice);
  }

  private hasBegun(): boolean {
    return hasMoneyMoved(this.sale) || this.sale.receipts.some(({ state }) => state.kind === 'printed');
  }

  private async makeReady(): Promise<RegisterAnswer<ReadyRegister>> {
    const { register, openShift } = this.edges;
    const ready = await (this.ready ?? register.askReady());
    this.ready = undefined;
    if (ready.kind !== 'answered') return ready;
    if (ready.value) return { kind: 'answered', value: ready.value };
    const shift = await openShift(true);
    if (shift.kind !== 'answered') return shift;
    const memory = await register.recall();
    if (memory.kind !== 'answered') return memory;
    return { kind: 'answered', value: { shiftId: shift.value, memory: memory.value } };
  }

  private async printReceipt(receipt: PlannedReceipt): Promise<PrintResult> {
    const { register } = this.edges;
    const ready = await this.makeReady();
    if (ready.kind !== 'answered') return { kind: 'absent', advice: ready.advice };
    const { shiftId, memory } = ready.value;
    const { documentNumber, lastReceipt, fiscalParams } = memory;
    const before = { documentNumber, lastReceipt, fiscalParams: { fnNumber: fiscalParams.fnNumber } };
    // Money that has moved in an earlier shift counts where its receipt is printed.
    await this.commit({ shiftId, ...this.withReceipt(receipt, { kind: 'printing', before }) });
    const answer = register.print(receipt.record, this.sale.body.document.saleSyncId);
    if (await this.isSeenEarly(receipt, answer)) {
      this.seenEarly.push({ receipt, answer });
      return this.keepSeen(receipt, { fiscalParams: {} });
    }
    const printed = await answer;
    if (printed.kind === 'answered') return this.keepPrinted(receipt, printed.value);
    const { kind, advice } = printed;
    if (kind === 'failed') return this.lookForReceipt(receipt, before, advice);
    if ((await this.edges.journal.deniedReturnReceipts(this.sale)).length > 0) {
      await this.commit(this.withReceipt(receipt, { kind: 'printing', before, refusal: advice }));
      return this.unlessReturned(receipt, advice);
    }
    if (isByApp(this.sale) && this.sale.direction === 'return') {
      const way = paymentTxt('mixed.mixed-button');
      return this.planAgain(receipt, saleTxt('app.return-refused', { advice, way }));
    }
    return this.planAgain(receipt, unseen.has(codeOf(receipt)) ? saleTxt('app.code-refused', { advice }) : advice);
  }

  private lookForLeft(receipt: PlannedReceipt, { before, refusal }: PrintState & { kind: 'printing' }) {
    return refusal === undefined ? this.lookForReceipt(receipt, before, '') : this.unlessReturned(receipt, refusal);
  }

  /** The fiscal module also refuses a return that it has registered already, by an attempt that seemed to fail. */
  private async unlessReturned(receipt: PlannedReceipt, refusal: string): Promise<PrintResult> {
    const { journal, askCashier } = this.edges;
    for (const denied of await journal.deniedReturnReceipts(this.sale)) {
      const isSeen = await askCashier({ ...this.aboutReceipt(receipt, denied.sale), refusal }, denied.sale);
      if (isSeen === undefined) return this.unclear(receipt);
      if (!isSeen) continue;
      // One registered receipt speaks for one return.
      const made = asMadeBefore(this.sale, denied);
      await journal.takeOver(made, denied);
      this.sale = made;
      return { kind: 'printed' };
    }
    return this.planAgain(receipt, refusal);
  }

  private unclear({ total }: PlannedReceipt): PrintResult {
    return { kind: 'unclear', advice: saleTxt('receipt.unclear', { sum: priceInText(total) }) };
  }

  /**
   * Whether the cashier has seen the receipt before the fiscal module answers: asks while the module is silent, and its
   * answer withdraws the question.
   */
  private async isSeenEarly(receipt: PlannedReceipt, answer: Promise<unknown>): Promise<boolean> {
    if (!receipt.record.receiptDetails) return false;
    const answered = new AbortController();
    void answer.then(() => answered.abort());
    const isSilent = () =>
      within(EARLY, answer).then(
        () => false,
        () => true,
      );
    while (await isSilent()) {
      const question = { ...this.aboutReceipt(receipt), isEarly: true } as const;
      const isSeen = await this.edges.askCashier(question, this.sale, answered.signal);
      if (isSeen && !answered.signal.aborted) return true;
    }
    return false;
  }

  private aboutReceipt({ total }: PlannedReceipt, sale = this.sale) {
    const kind = isByApp(sale) ? 'app-moved' : 'receipt-printed';
    return { kind, total, isReturn: DEALS[this.sale.direction].money === 'give' } as const;
  }

  /**
   * No answer to a print means that nobody knows: the fiscal register's memory tells, or the cashier who sees the paper.
   */
  private async lookForReceipt(receipt: PlannedReceipt, before: ReceiptTrace, advice: string): Promise<PrintResult> {
    const { register, onPrinting, askCashier } = this.edges;
    const { total } = receipt;
    const isAbsent = (told: MemoryState) => findReceipt(before, told) === 'absent';
    // Where no paper comes out the cashier can see no more than the fiscal register tells.
    const isClear = ({ isFinal }: MemoryState) => isFinal || receipt.record.isPaperless;
    const isOurs = (told: MemoryState) =>
      findReceipt(before, told) === 'printed' &&
      (told.lastReceipt?.sum === undefined || toKopecks(told.lastReceipt.sum) === total);

    const knownOf = (answer: RegisterAnswer<MemoryState>): MemoryState | undefined =>
      answer.kind === 'answered' && (isOurs(answer.value) || (isClear(answer.value) && isAbsent(answer.value)))
        ? answer.value
        : undefined;

    // The fiscal module can't be asked: nothing is waited for.
    if (!receipt.record.receiptDetails) onPrinting();
    const memory = await untilPrinted(
      register.recall,
      (answer) => answer.kind === 'answered' && (answer.value.isFinal === true || !isAbsent(answer.value)),
    );
    const isOfFormer = memory.kind === 'answered' && isOfAnother(before, memory.value);
    const about = { ...this.aboutReceipt(receipt), numberBefore: before.documentNumber, isOfFormer };
    let told = knownOf(memory);
    let isDoubted: true | undefined;
    if (!told) {
      const { answer: isSeen, known } = await askUntilKnown(
        async () => knownOf(await register.recall()),
        (withdrawn) => askCashier(about, this.sale, withdrawn),
      );
      if (known) told = known;
      else if (memory.kind !== 'answered') {
        // The fiscal register can't be asked, and the customer may have the receipt already.
        if (!isSeen) return { kind: 'unclear', advice: advice || memory.advice };
        return this.keepSeen(receipt, { fiscalParams: before.fiscalParams ?? {} }, before);
      } else {
        if (isSeen === undefined) return this.unclear(receipt);
        const code = codeOf(receipt);
        if (code !== undefined && !isSeen) unseen.add(code);
        isDoubted = !isSeen || undefined;
        if (receipt.record.receiptDetails && !isSeen) {
          const place = about.kind === 'app-moved' ? 'app' : 'receipt';
          return this.planAgain(receipt, saleTxt(`${place}.maybe-${about.isReturn ? 'returned' : 'paid'}`), {
            isDoubted: true,
          });
        }
        // The receipt may have come out while the cashier looked.
        const later = await register.recall();
        told = later.kind === 'answered' ? later.value : memory.value;
        if (isSeen && !isOurs(told)) return this.keepSeen(receipt, fiscalOf(before, told, total));
      }
    }
    if (isOurs(told)) return this.keepPrinted(receipt, fiscalOf(before, told, total));
    // The fiscal register was silent and answers again: rather than a lack of paper that was a lost line, so the cashier is
    // told to print again.
    const isBack = advice !== '' && !receipt.record.receiptDetails;
    const former = isOfFormer ? { former: before } : {};
    return this.planAgain(receipt, isBack ? saleTxt('receipt.print-again') : advice, { isDoubted, ...former });
  }

  private async planAgain(
    receipt: PlannedReceipt,
    advice: string,
    doubt: Omit<PrintState & { kind: 'planned' }, 'kind'> = {},
  ): Promise<PrintResult> {
    await this.commit(this.withReceipt(receipt, { kind: 'planned', ...doubt }));
    return { kind: 'absent', advice };
  }
}
