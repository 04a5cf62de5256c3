import { format } from 'date-fns';
import { DravikError } from '#api/errors.ts';
import { mayPassLater } from '#api/offline-queue.ts';
import { type ReportProgress, unfinishedOf } from '#payments/model/contract.ts';
import { $order, $stage, payWithEchequeFx } from '#payments/model/payment.ts';
import { type CodeEnd, closeCode, endCodeFx } from '#payments/model/qr-code.ts';
import { type CodeInDoubt, type OpenQrCode, type QrPayment, sumWithCards } from '#payments/model/sale-payment.ts';
import { paymentTxt } from '#payments/texts.ts';
import { isDraftOf, isSameReceipt, keyOf, type ReceiptKey } from '#receipt/same-receipt.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { followCodes } from '#screens/sale/payment/qr/state/follow-codes.ts';
import { isCodeShown } from '#screens/sale/payment/qr/state/qr-payment.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { joined } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import type { AskAboutMoney, MoneyQuestion } from '../../ask-cashier.ts';
import type { createOpenCodes, KeptCode } from '../../journal/open-codes.ts';
import { nameOfDraft } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { OrderSold } from '../follow-order.ts';
import { goodsText, takenOutSince } from '../kept-receipt.ts';
import { askUntilKnown } from './ask-both.ts';
import type { SellKept } from './sell-kept.ts';

const DAY = 86_400_000;
/** Milliseconds. A service that is silent for longer is asked again later. */
const PATIENCE = 30_000;
/** Milliseconds for which the cashier waits for the service's answer, where nobody else can tell, or before he is asked. */
const SHORT_PATIENCE = 5000;
const BEFORE_QUESTION = 2000;

interface Edges {
  readonly codes: ReturnType<typeof createOpenCodes>;
  readonly askCashier: AskAboutMoney;
  /** Tells that a code may still be paid. */
  warnOfOpenCode(code: CodeInDoubt): void;
  /** Takes that warning away: it is known now what became of the code. */
  withdrawCodeWarning(operationId: string): void;
  /** Tells that a receipt is sold that has waited. */
  tellOfSold(text: string): void;
  /** Settles when no customer is served but the one whose kept receipt this is. */
  untilFree(draft: string): Promise<void>;
  readonly sellKept: SellKept;
  /** Lets a receipt wait that nobody has paid, unless it is there already; the cashier hears of it by a notice. */
  putAside(draft: string): Promise<void>;
  isShiftOpen(): boolean;
  /**
   * Whether the customer who was shown this code may still come back for the goods. One whom the cashier has seen pay has
   * them: only the next receipt may be the same, scanned anew.
   */
  mayReturn(code: KeptCode): Promise<boolean>;
  showNotices(): Promise<unknown>;
}

/** A payment is under way, or waits for its end: it answers for its own code. */
function isPaying(): boolean {
  const stage = $stage.getState();
  return stage.kind === 'running' || unfinishedOf(stage) !== undefined;
}

function toQuestion({ operationId, amount, at, draft = '' }: KeptCode): MoneyQuestion {
  return {
    title: saleTxt('paid-code.title', { sum: priceInText(amount) }),
    text: saleTxt('paid-code.text'),
    details: `${format(at, 'dd.MM HH:mm')}\n${goodsText(draft)}`,
    yes: saleTxt('paid-code.sell'),
    no: saleTxt('paid-code.give-back'),
    mustBeAnswered: true,
    why: { rule: 'code-paid', ids: [operationId] },
  };
}

const toDoubt = ({ operationId, amount, at, draft }: KeptCode): MoneyQuestion => ({
  title: saleTxt('open-code.title', { sum: priceInText(amount) }),
  text: saleTxt('open-code.text', { time: format(at, 'dd.MM HH:mm') }),
  details: draft && goodsText(draft),
  yes: saleTxt('open-code.paid'),
  no: saleTxt('open-code.not-paid'),
  why: { rule: 'code-open', ids: [operationId] },
});

const toWhose = ({ operationId, amount, at, draft = '' }: KeptCode): MoneyQuestion => ({
  title: saleTxt('paid-code.whose', { time: format(at, 'dd.MM HH:mm') }),
  text: saleTxt('paid-code.whose-text', { sum: priceInText(amount) }),
  details: goodsText(draft),
  yes: saleTxt('app.his'),
  no: saleTxt('app.of-another'),
  why: { rule: 'code-whose', ids: [operationId] },
});

/** Whether the payment that is open now is for the code's receipt, and for its sum. */
function isOrdered(code: Omit<KeptCode, 'at'>): boolean {
  const { sum, qr } = $order.getState() ?? {};
  return qr !== undefined && sum === sumWithCards(code) && isSameReceipt(qr.receipt, code);
}

/** What became of the code: its payment, or nothing when nobody can pay it any more; a failure while nobody knows. */
const ask = async (code: KeptCode, patience: number): Promise<QrPayment | undefined | Error> =>
  code.payment ?? within(patience, closeCode(code)).catch((failure: Error) => failure);

/** Does this once no payment runs: then nothing else holds the code's receipt. */
export function afterPayment(work: () => Promise<void>) {
  const begin = () => runInBackground(work(), 'Не ясно, что с оплатой по QR-коду');
  if ($stage.getState().kind !== 'running') return begin();
  const stop = $stage.updates.watch(({ kind }) => {
    if (kind === 'running') return;
    stop();
    begin();
  });
}

export type PaidCodes = ReturnType<typeof createPaidCodes>;

/** Answers for each QR code that a customer can pay, until it is cancelled, sold or given back. */
export function createPaidCodes({ codes, askCashier, sellKept, showNotices, ...edges }: Edges) {
  /** The codes that this run of the program has shown. */
  const shown = new Map<string, Omit<KeptCode, 'at'>>();
  /** The decisions under way about codes that are paid, by their ids. */
  const deciding = new Map<string, Promise<void>>();
  /** The other customer's receipt, where the cashier has said that a code isn't for that. */
  const others = new Map<string, ReceiptKey>();

  /** The codes of which the cashier has said in their window that nobody has paid them. */
  const unpaid = new Set<string>();

  async function giveBack(payment: QrPayment) {
    await codes.owe(payment);
    await showNotices();
  }

  const sell = (qr: QrPayment, { giftCards }: Pick<OpenQrCode, 'giftCards'>) =>
    payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr, giftCards, isQrLate: !isCodeShown(qr.uuid) });

  /** Only the cashier knows whether the customer has his goods, and whether he has paid for them otherwise. */
  async function decide(payment: QrPayment, code: KeptCode) {
    const isSold = code.draft !== undefined && (code.isSeenPaid || (await askCashier(toQuestion(code))));
    if (isSold === undefined) return;
    const { draft } = (isSold && (await codes.find(payment.uuid))) || {};
    if (draft === undefined) return giveBack(payment);
    // The till may be busy with another customer for a while: the decision must not be lost.
    await codes.confirm(payment);
    if (!edges.isShiftOpen()) return edges.warnOfOpenCode({ ...code, isSeenPaid: true });
    await edges.untilFree(draft);
    try {
      const obstacle = await sellKept({
        draft,
        parts: { cash: 0, noncash: 0, debtSum: 0, qr: payment, giftCards: code.giftCards },
        isDue: async () => (await codes.find(payment.uuid))?.draft !== undefined,
        tell: () =>
          edges.tellOfSold(saleTxt('paid-code.sold', { sum: priceInText(code.amount), name: nameOfDraft(draft) })),
      });
      if (obstacle === undefined) return;
      // The customer has the goods: their receipt waits for other money, unless it was paid meanwhile.
      if ((await codes.find(payment.uuid))?.draft !== undefined) await edges.putAside(draft);
    } catch (failure) {
      // An order that another till has sold leaves nothing to pay.
      if (!(failure instanceof OrderSold)) throw failure;
    }
    await giveBack(payment);
  }

  /** A code that the cashier has seen paid is sold by itself, but no shift begins for it while nobody is there. */
  const isPutOff = ({ isSeenPaid }: KeptCode) => isSeenPaid && !edges.isShiftOpen();

  async function settle(payment: QrPayment) {
    const { uuid } = payment;
    const code = isPaying() || deciding.has(uuid) ? undefined : await codes.find(uuid);
    // A sale has taken the code, or its money is on its way back.
    if (!code || isPutOff(code)) return;
    if (isOrdered(code) && $stage.getState().kind === 'choosing') return void (await sell(payment, code));
    const decision = decide(payment, code).finally(() => deciding.delete(uuid));
    deciding.set(uuid, decision);
    await decision;
  }

  /** Nobody can pay the code any more, or nobody can tell: a receipt that has waited for it must be paid otherwise. */
  async function giveUp(operationId: string) {
    const code = await codes.find(operationId);
    if (!code?.isSeenPaid || code.draft === undefined) return codes.forget(operationId);
    await edges.putAside(code.draft);
    await codes.missPayment(code, code.draft);
    await showNotices();
  }

  async function end({ operationId, payment }: CodeEnd) {
    const code = shown.get(operationId);
    shown.delete(operationId);
    edges.withdrawCodeWarning(operationId);
    // The next payment may begin at once: it must find no code that is over.
    if (!payment) return code ? codes.forget(operationId) : giveUp(operationId);
    // The news may come when the next customer is already paying.
    await (code && isOrdered(code) ? sell(payment, code) : settle(payment));
  }
  endCodeFx.use(end);
  followCodes();

  /** The cashier has seen the code paid: its receipt leaves the cashier's hands by `letGo`, and waits for the service. */
  async function leave(code: KeptCode, draft: string, letGo: (draft: string) => Promise<void>) {
    const { operationId } = code;
    await codes.leave(operationId, draft);
    shown.delete(operationId);
    await letGo(draft);
    edges.withdrawCodeWarning(operationId);
    edges.warnOfOpenCode({ ...code, isSeenPaid: true });
  }

  /** Whether the code is paid, as far as the service can tell; what is to become of its money is decided afterwards. */
  async function askService(code: KeptCode, patience = SHORT_PATIENCE): Promise<boolean | undefined> {
    const { operationId } = code;
    const payment = await ask(code, patience);
    if (payment instanceof Error) return undefined;
    if (payment) afterPayment(() => end({ operationId, payment }));
    else await end({ operationId });
    return payment !== undefined;
  }

  /** Whether the code is paid: a silent service is asked on while the cashier looks. "told": the service itself has said so. */
  async function findPaid(code: KeptCode): Promise<'told' | boolean | undefined> {
    let isTold = await askService(code, BEFORE_QUESTION);
    if (isTold === undefined) {
      const { answer, known } = await askUntilKnown(
        () => askService(code),
        (withdrawn) => askCashier(toDoubt(code), withdrawn),
      );
      if (known === undefined) return answer;
      isTold = known;
    }
    return isTold && 'told';
  }

  async function hear(code: KeptCode, payment: QrPayment | undefined | Error) {
    const { operationId, at } = code;
    if (!(payment instanceof Error)) {
      edges.withdrawCodeWarning(operationId);
      return payment ? settle(payment) : giveUp(operationId);
    }
    edges.warnOfOpenCode(code);
    // The service has answered and knows no more of the code than we do.
    const isAnswered = payment instanceof DravikError && !mayPassLater(payment);
    if (isAnswered && Date.now() - at > DAY) await giveUp(operationId);
  }

  /** A silent service is asked about all of them at once: nobody waits for each. */
  async function followAll(patience = PATIENCE) {
    const isFree = ({ operationId }: KeptCode) =>
      !isPaying() && !isCodeShown(operationId) && !deciding.has(operationId);
    const open = (await codes.all()).filter(isFree);
    for (const code of open.filter(isPutOff)) edges.warnOfOpenCode(code);
    const asked = open.filter((code) => !isPutOff(code)).map((code) => ({ code, coming: ask(code, patience) }));
    for (const { code, coming } of asked) await hear(code, await coming);
  }

  return {
    giveBack,
    /** To be awaited before a code is shown: from then on it can be paid, whatever becomes of this program. */
    async keep(code: Omit<KeptCode, 'at'>, shiftId: string) {
      await codes.keep(code, shiftId);
      shown.set(code.operationId, code);
    },
    /**
     * Whether the receipt is still to be paid. The cashier may have scanned goods anew that wait for their code, or that a
     * code has paid which nobody could cancel: `letGo` takes them out of the receipt.
     */
    async isUnpaid(receipt: OpenReceipt, letGo: (draft: string) => Promise<void>): Promise<boolean> {
      const kept = await codes.all();
      // A receipt that waits for a code itself wasn't scanned anew.
      if (kept.some(({ draft }) => draft !== undefined && isDraftOf(draft, receipt))) return true;
      for (const code of kept) {
        const { operationId, draft, isSeenPaid, asideAt } = code;
        // Goods that were put aside have a customer who goes on with them.
        if (draft === undefined || asideAt !== undefined || isCodeShown(operationId)) continue;
        const other = others.get(operationId);
        if (other && isSameReceipt(other, keyOf(receipt))) continue;
        const hasAll = !takenOutSince(receipt, draft);
        if (!hasAll || !(await edges.mayReturn(code))) continue;
        const isPaid = await (isSeenPaid ? askCashier(toWhose(code)) : findPaid(code));
        // The service may have said meanwhile that nobody has paid the code.
        if (isPaid === true && !isSeenPaid && !(await codes.find(operationId))) continue;
        if (isPaid === true) await (isSeenPaid ? letGo(draft) : leave(code, draft, letGo));
        if (isPaid !== false) return false;
        others.set(operationId, keyOf(receipt));
      }
      return true;
    },
    /** The cashier has seen the customer pay this code: `letGo` takes its receipt out of the cashier's hands. */
    async seePaid(operationId: string, letGo: (draft: string) => Promise<void>) {
      const code = await codes.find(operationId);
      if (code?.draft !== undefined) await leave(code, code.draft, letGo);
    },
    /** The cashier has seen that nobody has paid it: other money is taken without a question. */
    seeUnpaid(operationId: string) {
      unpaid.add(operationId);
      edges.withdrawCodeWarning(operationId);
    },
    /**
     * Why no other money is taken for the receipt, nor another code shown: its customer has paid a code that nobody could
     * cancel, or may have. The service is asked once more, and the cashier where it doesn't know. A receipt that the
     * cashier has seen paid is taken out of the cashier's hands by `letGo`, and waits for the service.
     */
    async obstacleFor(
      receipt: OpenReceipt,
      report: ReportProgress,
      letGo: (draft: string) => Promise<void>,
    ): Promise<string | undefined> {
      for (const code of await codes.all()) {
        const id = code.operationId;
        if (isCodeShown(id) || unpaid.has(id) || !isSameReceipt(code, keyOf(receipt))) continue;
        report({ text: paymentTxt('payment.withdrawing') });
        const isPaid = await findPaid(code);
        if (isPaid === false) edges.withdrawCodeWarning(id);
        if (isPaid === false) continue;
        // Another payment may have begun for the receipt since, and come to nothing; or the service has told of the code,
        // and it is sold.
        if (isPaid === true && (await codes.find(id))) await leave(code, code.draft ?? writeReceipt(receipt), letGo);
        return '';
      }
      return undefined;
    },
    /** Before the shift ends: what a code has paid belongs to this shift, where no other receipt is in the way. */
    async finishBeforeClose(): Promise<void> {
      await Promise.all([...deciding.values(), followAll(SHORT_PATIENCE)]);
    },
    /** To be called whenever the service answers. Nobody waits for this. */
    follow: joined(() => followAll()),
  };
}
