import type { MarkQueue, MarkResultCallback } from '#receipt/host.ts';
import { type ChzValidationData, refusesSale } from '#shared/domain/check-record.ts';
import type { MarkType } from '#shared/domain/goods.ts';
import { type LogLevel, logger, runInBackground } from '#shared/logger/logger.ts';
import { type InTurn, joined } from '#shared/utils/turns.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { findByMark } from '../check-libraries/combined/find-by-mark.ts';
import type { MarksChecker } from '../marks-check/marks-checker.ts';
import { type CheckedPosition, PRICE_RULES } from '../marks-check/min-price.ts';
import { UNKNOWN_STATUS_ERROR } from '../marks-check/texts.ts';
import { marksTxt } from '../texts.ts';
import { mapCisCheckEvent } from './cis-check-event.ts';
import { type FiscalMarkStatus, MarkInQueue } from './mark-in-queue.ts';

const MAX_ATTEMPTS = 30;
/** A register that was asked more often about a code, for a second and a half, is slow. */
const QUICK_ATTEMPTS = 4;
/** Milliseconds that a payment waits for the register's next quick answer: the receipt can be printed without it. */
const PAYMENT_PATIENCE = { quick: 3000, slow: 1000 };
const QUEUE_TIMEOUT = 1000;
const VALIDATE_SOON_DELAY = 50;
/** How long the register may keep silent about one call. */
const CALL_TIMEOUT = 60_000;
/** The same for a register that has just kept silent: the codes behind shouldn't wait as long again. */
const SILENT_REGISTER_TIMEOUT = 10_000;
/** The marking system's check has limits of its own, which add up to less than this. */
const CHECK_TIMEOUT = 120_000;
/** A payment waits no longer for what couldn't be checked before, */
const CHECK_AGAIN_TIMEOUT = 4000;
/** and not for a service that has kept silent as lately as this. */
const JUST_NOW = 5000;
/** A check with the marking system waits for the register's shift no longer than this. */
const SHIFT_TIMEOUT = 15_000;
/** The next sale begins after this time, whatever the register does with the last one's codes. */
const CLEAN_TIMEOUT = 3000;

/** The register's answers that end a validation. */
const FINAL_ANSWERS: readonly string[] = ['SUCCESS', 'FAILED', 'UNKNOWN'];
/** What registers without such a validation answer; asking again won't help. */
const NOT_SUPPORTED = /not implemented|не поддерживается/i;

/** Stands for a product without a code of its own; nobody is asked about it. */
const SKIP_CODE = '0';

export interface ValidationQueueCollaborators {
  /** The register gets one call after another, from whichever queue. */
  inTurn: InTurn;
  /** "INITIAL": the register is busy with another queue's code, and is asked again soon. */
  startValidation(
    code: string,
    quantity: number,
    packQuantity: number | undefined,
    isRefund: boolean,
    uom: string | undefined,
  ): Promise<{ status: FiscalMarkStatus; validationId?: unknown }>;
  checkValidation(validationId: unknown): Promise<string>;
  /** Without an id the register has not answered yet whether it began. */
  cancelMarkingCodeValidation(validationId: unknown): Promise<unknown>;
  /** Called after each code that comes into the queue. */
  onAddMark?(): void;
  /** Opens the register's shift when none is open. */
  ensureShift(): Promise<unknown>;
  /** Nothing: codes are validated in the register alone. */
  getMarksChecker(): MarksChecker | undefined;
  /** Whether codes go to the marking system at all. */
  checkSendMarksToChestnyZnak(): boolean;
  config: { getCheckMinPriceTypes(): readonly MarkType[] };
  /** A status that takes the place of the register's answers, for automated runs. */
  settings: { readonly customValidationStatus: string | null };
  /** The receipt position that holds a code. */
  getProductByMark(mark: string): CheckedPosition | null;
  analytics: { send(type: string, properties: Record<string, unknown>): Promise<unknown> };
}

/** What the register needs after a step: a code to work on, or a rest of so many milliseconds. */
type NextStep = 'idle' | number;

/** Most checks are over in a moment: the register is asked soon, then less and less often. */
const restOf = ({ attempts }: MarkInQueue) => Math.min(VALIDATE_SOON_DELAY * 2 ** attempts, QUEUE_TIMEOUT);

/**
 * Takes each code of the receipt through two checks: first the marking system's, all codes of an addition at once, then
 * the fiscal register's, one code at a time. No code stays unfinished for good, since that would block the payment.
 *
 * An answer that comes late finds its item gone from the queue and changes nothing.
 */
export class ValidationQueue implements MarkQueue {
  readonly #collaborators: ValidationQueueCollaborators;
  #queue: MarkInQueue[] = [];
  #isPaused = false;
  #isRunning = false;
  #isCycling = false;
  #nextStep: NextStep = 'idle';
  #wakeUp = () => {};
  #registerTimeout = CALL_TIMEOUT;
  /** The register took long over the last code: the next payment hardly waits for it. */
  #isRegisterSlow = false;
  /** From this moment on a payment has waited long enough for the register. */
  #patienceEnd = Number.POSITIVE_INFINITY;
  /** What the marking system has refused since the program began. */
  readonly #refusals = new Map<string, ChzValidationData>();
  /** Additions that come together open the shift once. */
  readonly #guaranteeShift = joined(() => this.#openShift());

  constructor(collaborators: ValidationQueueCollaborators) {
    this.#collaborators = collaborators;
  }

  /** Queues the codes at once; settles when the marking system has answered. */
  async addMarks(addition: Parameters<MarkQueue['addMarks']>[0] & { maxAttempts?: number }): Promise<void> {
    const { marks, sendResult, isRefund, maxAttempts = MAX_ATTEMPTS } = addition;
    const added = [...new Map(marks.map((entry) => [entry.mark, entry])).values()].map((entry) => {
      const { mark, quantity, packQuantity, uom } = entry;
      const markData = { mark, quantity: quantity.toNumber(), packQuantity: packQuantity?.toNumber(), uom };
      // A returned code counts as sold: the marking system would refuse it.
      const isNeedChZCheck = !isRefund && entry.checkCHZ && this.#collaborators.checkSendMarksToChestnyZnak();
      const item = new MarkInQueue(markData, isRefund, maxAttempts, firstRecord(mark, isNeedChZCheck));
      if (entry.chzCheckResult?.status === 'OK') item.earlierAnswer = entry.chzCheckResult;
      item.addCallback('default', sendResult);
      return item;
    });
    if (added.length === 0) return;
    // A payment that loads its receipt anew, as each return does, goes on waiting for the same codes.
    if (added.every(({ mark }) => this.#queue.some((item) => item.mark === mark))) this.#extendPatience();
    else this.#patienceEnd = Number.POSITIVE_INFINITY;

    const codes = new Set(added.map(({ mark }) => mark));
    // What comes back may be sold again.
    if (isRefund) for (const code of codes) this.#refusals.delete(code);
    for (const { mark } of this.#queue) {
      if (codes.has(mark)) log('info', `mark: ${mark} | removed from queue before re-adding: 1`);
    }
    runInBackground(
      this.#drop(({ mark }) => codes.has(mark)),
      'Проверка прежнего кода маркировки в ККТ не отменена',
    );
    this.#queue.push(...added);
    for (const item of added) {
      this.#collaborators.onAddMark?.();
      log('info', `mark: ${item.mark} | added to queue`);
      item.sendResult();
    }
    const skipped = added.filter(({ chzCheckResult }) => chzCheckResult.status !== 'INITIAL');
    if (skipped.length > 0) {
      const entries = JSON.stringify(skipped.map(({ mark }) => ({ mark, isNeedChZCheck: false })));
      const checkSend = this.#collaborators.checkSendMarksToChestnyZnak();
      log('info', `Skip check CHZ for marks: ${entries} (checkSend: ${checkSend})`);
    }
    this.start();
    const due = added.filter(({ chzCheckResult }) => chzCheckResult.status === 'INITIAL');
    if (due.length > 0 && this.#collaborators.getMarksChecker()) await this.#guaranteeShift();
    await this.#checkWithMarkingSystem(due);
  }

  /**
   * Asks the marking system once more about the codes that nobody could check now, or the local module alone, and about
   * those that were refused, before the customer pays for them: it may have learnt of their return meanwhile.
   */
  async checkAgain(): Promise<void> {
    this.#patienceEnd = 0;
    this.#extendPatience();
    const doubted = this.#queue.filter(
      ({ chzCheckResult, earlierAnswer }) => mayChange(chzCheckResult) || chzCheckResult === earlierAnswer,
    );
    if (doubted.length === 0) return;
    this.#collaborators.getMarksChecker()?.renewPatience?.(JUST_NOW);
    await this.#checkWithMarkingSystem(doubted, CHECK_AGAIN_TIMEOUT);
  }

  /** The register is connected anew, or another one is: it has checked none of the codes yet. */
  checkInRegisterAgain(): void {
    this.#isRegisterSlow = false;
    this.#extendPatience();
    for (const item of this.#queue) {
      item.attempts = 0;
      item.validationId = undefined;
      this.#settle(item, 'INITIAL');
    }
    if (this.#queue.length > 0) this.start();
  }

  /** Forgets the code; settles when the register has dropped it too. */
  async removeMark(code: string): Promise<void> {
    log('info', `Remove mark from queue: ${code}`);
    await this.#drop(({ mark }) => mark === code);
  }

  /** Forgets every code at once; the register gets a moment to do the same. */
  async clean(): Promise<void> {
    log('info', 'Clean queue');
    this.stop();
    this.#registerTimeout = CALL_TIMEOUT;
    this.#collaborators.getMarksChecker()?.renewPatience?.();
    const dropping = this.#drop(() => true);
    await within(CLEAN_TIMEOUT, dropping).catch(() => log('warn', 'Clean queue | the register is still busy'));
  }

  pause(): void {
    this.#isPaused = true;
  }

  resume(): void {
    this.#isPaused = false;
    this.#goOn();
  }

  /** Sets a callback on the codes that are in the queue now. */
  addSendResultCallback(callbackId: string, callback: MarkResultCallback): void {
    for (const item of this.#queue) item.addCallback(callbackId, callback);
  }

  start(): void {
    this.#isRunning = true;
    this.#goOn();
    if (this.#isCycling) return;
    this.#isCycling = true;
    runInBackground(this.#cycle(), 'Очередь проверки кодов маркировки остановилась');
  }

  stop(): void {
    this.#isRunning = false;
    this.#wakeUp();
  }

  async #cycle(): Promise<void> {
    // Whoever adds a code finishes with its row first.
    await this.#sleep(0);
    while (this.#isRunning) {
      this.#nextStep = await this.#pass();
      if (this.#queue.some(({ isUnfinished }) => isUnfinished)) {
        await this.#sleep(this.#nextStep === 'idle' ? QUEUE_TIMEOUT : this.#nextStep);
      } else if (this.#isRunning) {
        log('info', 'All marks validated. Stop queue processing');
        this.#isRunning = false;
      }
    }
    this.#isCycling = false;
  }

  #sleep(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, milliseconds);
      this.#wakeUp = () => {
        clearTimeout(timer);
        resolve();
      };
    });
  }

  /** There may be a code for the register. One that needs its rest isn't asked any sooner. */
  #goOn(): void {
    if (this.#nextStep === 'idle') this.#wakeUp();
  }

  /** One step of the register's validation. */
  async #pass(): Promise<NextStep> {
    for (const item of this.#queue) if (item.mark === SKIP_CODE) this.#settle(item, 'SUCCESS');
    if (this.#isPaused) return 'idle';
    const active = this.#queue.find(({ status }) => status === 'IN_PROGRESS');
    if (active) {
      await this.#poll(active);
      return active.status === 'IN_PROGRESS' ? restOf(active) : VALIDATE_SOON_DELAY;
    }
    const ready = this.#queue.filter(
      ({ status, chzCheckResult }) => status === 'INITIAL' && chzCheckResult.status !== 'INITIAL',
    );
    for (const item of ready) {
      if (this.#isPaused || !this.#has(item)) return VALIDATE_SOON_DELAY;
      await this.#begin(item);
      // A code that the register fails on lets the next one pass.
      if (item.status !== 'INITIAL') return VALIDATE_SOON_DELAY;
    }
    return ready.length > 0 ? QUEUE_TIMEOUT : 'idle';
  }

  async #begin(item: MarkInQueue): Promise<void> {
    const { mark, quantity, packQuantity, uom } = item.markData;
    log('info', `mark: ${mark} | start validation`);
    item.isInRegister = true;
    try {
      const { status, validationId } = await this.#callRegister(() =>
        this.#collaborators.startValidation(mark, quantity, packQuantity, item.isRefund, uom),
      );
      item.validationId = validationId;
      this.#takeAnswer(item, status);
    } catch (error) {
      item.isInRegister = false;
      this.#fail(item, error);
    }
  }

  async #poll(item: MarkInQueue): Promise<void> {
    log('info', `mark: ${item.mark} | validation in progress, request status`);
    try {
      const answer = await this.#callRegister(() => this.#collaborators.checkValidation(item.validationId));
      const custom = this.#collaborators.settings.customValidationStatus;
      if (custom === null && !FINAL_ANSWERS.includes(answer)) return this.#countAttempt(item, 'TIMEOUT_ERROR');
      log('info', `mark: ${item.mark} | validation status: ${custom ?? answer}`);
      this.#takeAnswer(item, (custom ?? answer) as FiscalMarkStatus);
    } catch (error) {
      this.#fail(item, error);
    }
  }

  #takeAnswer(item: MarkInQueue, status: FiscalMarkStatus): void {
    if (status !== 'IN_PROGRESS') this.#registerTimeout = CALL_TIMEOUT;
    if (FINAL_ANSWERS.includes(status)) {
      this.#isRegisterSlow = item.attempts > QUICK_ATTEMPTS;
      if (!this.#isRegisterSlow) this.#extendPatience();
    }
    this.#settle(item, status);
  }

  #fail(item: MarkInQueue, error: unknown): void {
    log('error', `mark: ${item.mark} | the register failed: ${error}`);
    if (error instanceof TimeLimitError) {
      this.#registerTimeout = SILENT_REGISTER_TIMEOUT;
      this.#giveUp(item, 'TIMEOUT_ERROR');
    } else if (NOT_SUPPORTED.test(String(error))) this.#settle(item, 'UNKNOWN');
    else this.#countAttempt(item, 'UNKNOWN');
  }

  #extendPatience(): void {
    const patience = PAYMENT_PATIENCE[this.#isRegisterSlow ? 'slow' : 'quick'];
    this.#patienceEnd = Math.max(this.#patienceEnd, performance.now() + patience);
  }

  #countAttempt(item: MarkInQueue, lastStatus: FiscalMarkStatus): void {
    if (item.attempts < item.maxAttempts && performance.now() < this.#patienceEnd) {
      log('debug', `mark: ${item.mark} | attempt: ${item.attempts}`);
      item.attempts++;
    } else {
      log('warn', `mark: ${item.mark} | max attempts`);
      this.#isRegisterSlow = true;
      this.#giveUp(item, lastStatus);
    }
  }

  #giveUp(item: MarkInQueue, status: FiscalMarkStatus): void {
    if (!this.#has(item)) return;
    runInBackground(this.#cancelInRegister(item), 'Проверка кода маркировки в ККТ не отменена');
    this.#settle(item, status);
  }

  #settle(item: MarkInQueue, status: FiscalMarkStatus): void {
    item.status = status;
    item.isInRegister = status === 'IN_PROGRESS';
    if (this.#has(item)) item.sendResult();
  }

  #has(item: MarkInQueue): boolean {
    return this.#queue.includes(item);
  }

  /** Takes codes out of the queue; settles when the register has dropped the one that it was working on. */
  async #drop(isDropped: (item: MarkInQueue) => boolean): Promise<void> {
    const active = this.#queue.find((item) => item.isInRegister && isDropped(item));
    this.#queue = this.#queue.filter((item) => !isDropped(item));
    if (!active) return;
    log('info', `Cancel validation for mark: ${active.mark}`);
    await this.#cancelInRegister(active);
  }

  async #cancelInRegister(item: MarkInQueue): Promise<void> {
    try {
      await this.#callRegister(() => this.#collaborators.cancelMarkingCodeValidation(item.validationId));
    } catch (error) {
      log('error', `The register did not cancel the validation: ${error}`);
    }
  }

  async #callRegister<T>(call: () => Promise<T>): Promise<T> {
    const begun = performance.now();
    try {
      return await this.#collaborators.inTurn(() => within(this.#registerTimeout, call()));
    } finally {
      // A register that is out of paper can't print the receipt either.
      this.#patienceEnd += performance.now() - begun;
    }
  }

  async #openShift(): Promise<void> {
    try {
      await within(SHIFT_TIMEOUT, this.#collaborators.ensureShift());
    } catch (error) {
      log('error', `The shift could not be opened before the check: ${error}`);
    }
  }

  async #checkWithMarkingSystem(items: MarkInQueue[], timeout = CHECK_TIMEOUT): Promise<void> {
    if (items.length === 0) return;
    const codes = items.map(({ mark }) => mark);
    const known = items.map(({ chzCheckResult, earlierAnswer }) =>
      chzCheckResult.status === 'INITIAL' ? (earlierAnswer ?? chzCheckResult) : chzCheckResult,
    );
    for (const item of items) {
      // A refusal holds until it is taken back.
      if (item.chzCheckResult.status === 'INITIAL' || refusesSale(item.chzCheckResult)) continue;
      item.chzCheckResult = firstRecord(item.mark, true);
      item.sendResult();
    }
    const checker = this.#collaborators.getMarksChecker();
    let records: ChzValidationData[] | undefined;
    if (checker) {
      log('info', `Send marks to chz with [${checker.meta.name}]: ${codes.join(', ')} | start`);
      try {
        records = await within(timeout, checker.checkMarks(codes));
      } catch (error) {
        log('error', `Send marks to chz: ${codes.join(', ')} | error: ${error}`);
        records = [];
      }
    }
    if (!records) log('info', `Send marks to chz: ${codes.join(', ')} | no results (NOT_CHECKING)`);
    for (const { mark } of records ?? []) log('info', `Send marks to chz: ${mark} | success`);
    for (const [index, item] of items.entries()) {
      if (!this.#has(item)) {
        log('warn', `Marks not found: ${item.mark} in queue`);
        continue;
      }
      const record: ChzValidationData = records
        ? this.#verdict(item.mark, records, checker?.meta.source)
        : { mark: item.mark, status: 'NOT_CHECKING' };
      const before = known[index]!;
      item.chzCheckResult = tellsLess(record, before) ? before : record;
      item.sendResult();
    }
    this.#goOn();
  }

  /** The answer, or what was refused before: a check that couldn't be made, or knows less, doesn't take that back. */
  #withRefusal(mark: string, answer: ChzValidationData): ChzValidationData {
    const { status, mode, error } = answer;
    if (status === 'INVALID') this.#refusals.set(mark, answer);
    const refusal = this.#refusals.get(mark);
    if (!refusal || error?.isCritical) return answer;
    // The local module knows the blocked codes alone.
    if (status !== 'OK' || (mode === 'OFFLINE' && refusal.mode !== 'OFFLINE')) return refusal;
    this.#refusals.delete(mark);
    return answer;
  }

  /** The record for a code, held against the receipt's price, and told to analytics. */
  #verdict(mark: string, records: ChzValidationData[], source: ChzValidationData['source']): ChzValidationData {
    const answer = this.#withRefusal(
      mark,
      findByMark(records, mark, (record) => record.mark) ?? {
        mark,
        status: 'UNKNOWN',
        error: { isCritical: false },
        description: UNKNOWN_STATUS_ERROR,
        productInfo: null,
        source,
      },
    );
    const position = this.#collaborators.getProductByMark(mark);
    const markType = position?.assortment.markType;
    const isPriceChecked = markType && this.#collaborators.config.getCheckMinPriceTypes().includes(markType);
    const rule = isPriceChecked ? PRICE_RULES[markType] : undefined;
    if (isPriceChecked && !rule) log('warn', `Send marks to chz: ${mark} | no local min price check for ${markType}`);
    const record = rule?.(answer, position) ?? answer;
    if (record !== answer) {
      const was = `${answer.status} -> ${record.status}, ${!!answer.error}, ${!!answer.data}`;
      log('info', `Send marks to chz: ${mark} | result changed after ${markType} price check: ${was}`);
    }
    log('info', `Send marks to chz: ${mark} | result info: ${record.status}, ${!!record.error}, ${!!record.data}`);
    const event = mapCisCheckEvent(record, markType);
    if (event) runInBackground(this.#collaborators.analytics.send('cis_check', event), 'cis_check');
    return record;
  }
}

/** Only the online service knows all that forbids a sale; the local module knows the blocked codes alone. */
const mayChange = (record: ChzValidationData) =>
  refusesSale(record) || record.status === 'UNKNOWN' || (record.status === 'OK' && record.mode === 'OFFLINE');

/** A check that couldn't be made takes nothing back, nor does the local module what the online service has refused. */
function tellsLess(record: ChzValidationData, before: ChzValidationData): boolean {
  if (refusesSale(record)) return false;
  if (record.status === 'UNKNOWN') return before.status === 'OK' || refusesSale(before);
  return record.mode === 'OFFLINE' && before.mode !== 'OFFLINE' && refusesSale(before);
}

function firstRecord(mark: string, isNeedChZCheck: boolean): ChzValidationData {
  if (mark !== SKIP_CODE) return { mark, status: isNeedChZCheck ? 'INITIAL' : 'NOT_CHECKING' };
  return {
    mark,
    status: 'OK',
    productInfo: null,
    source: 'CHZ',
    description: marksTxt('validation-queue.skipable-code-description'),
    mode: 'ONLINE',
  };
}

function log(level: LogLevel, message: string): void {
  logger.log({ logger: 'VALIDATION_QUEUE', moment: Date.now(), level, message });
}
