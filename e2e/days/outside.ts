import { setImmediate as turn } from 'node:timers/promises';
import type { RecalcRequest, ServiceSale } from '#api/contract.ts';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import { DeviceNotFound, OutOfPaperException } from '#fiscal/errors.ts';
import type { CashRecord, FiscalReceiptRecord, FiscalReference, ReceiptResult } from '#fiscal/records.ts';
import { inTurnAt } from '#fiscal/worker/one-by-one.ts';
import { fiscalOperations } from '#fiscal/worker/operations.ts';
import { RegisterDriver } from '#fiscal/worker/register/driver.ts';
import { FRProvider } from '#fiscal/worker/registry.ts';
import { TestBook } from '#fiscal/worker/test-register/book.ts';
import { TestRegister } from '#fiscal/worker/test-register/register.ts';
import type { OnSilence } from '#payments/terminals/contract.ts';
import { createSaleTerminal, type MoveRequest, type SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import type { Question } from '#sales-core/ask-cashier.ts';
import type { CoreDatabase, Statement } from '#sales-core/journal/database.ts';
import { knowSlip } from '#sales-core/journal/notices.ts';
import { coreTxt } from '#sales-core/texts/core-txt.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import type { SendToRegister } from '#sales-core/till/register/fr-driver-manager.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { recalculate } from '../../stand-ins/service/loyalty.ts';
import { createAccounts } from './accounts.ts';
import { type CardBook, type CardTraits, createCardTerminal } from './card-terminal.ts';
import { openFiscalModule } from './fiscal-module.ts';
import { createMoneyTalk } from './played-cashier.ts';
import type { Random } from './random.ts';

/** The end of the program, at any place where it touches the world. */
class Killed extends Error {}

/** How much goes wrong: shares of all calls. */
export interface Weather {
  readonly kill: number;
  readonly lose: number;
  readonly refuse: number;
  /** Of the terminal's answers. */
  readonly silence: number;
  /** Of what the cashier is asked about cards' money. */
  readonly err: number;
}
export const FINE: Weather = { kill: 0, lose: 0, refuse: 0, silence: 0, err: 0 };

/** A terminal that is asked for one request, and tells. */
const TELLING: CardTraits = { bank: 'plain', memory: 'request', isFast: 0 };

/** True for a write that the program is to leave out. */
export type Spoil = (statement: Statement) => boolean;

/** Repaid debts and advances name themselves in ways of their own. */
const idOf = (body: ServiceSale & { id?: string; meta?: { id: string } }) => body.syncId ?? body.id ?? body.meta!.id;

export type Outside = ReturnType<typeof createOutside>;
export type Life = ReturnType<Outside['begin']>;

/**
 * A terminal, a register and a service that each keep a book of their own, and the disk. Any of them may do the work and
 * lose the answer, and the program may end before or after each call. The number of the register's newest document
 * never changes where it is `isUncounted`.
 */
export function createOutside(
  random: Random,
  database: CoreDatabase,
  spoil: Spoil,
  { isUncounted = false, isInUzbekistan = false, card = TELLING } = {},
) {
  let weather = FINE;
  /** What became of cards' money, for whoever looks for a fault. */
  const story: string[] = [];
  const ownTerminal = createCardTerminal(random, card, (text) => story.push(text));
  let cards: CardBook = ownTerminal;
  const getCards = () => cards;
  const accounts = createAccounts(database, getCards);
  /** Windows in front of the cashier. */
  let windows = 0;
  const money = createMoneyTalk({ random, database, accounts, getCards, err: () => weather.err });
  /** When the totals were asked for last, whether or not anybody has heard of them. */
  let comparingAt = 0;
  /** Whether those of now hold money of another account. */
  let isShared = false;
  /** The last slip of another account, until the till knows it. */
  let slipOfOthers: { id: string; at: number; slip: string } | undefined;
  const documents = new Map<string, { path: string; body: ServiceSale }>();
  /** Their ids, as the till has written them down. */
  const written: string[] = [];
  /** Documents that the service didn't take at first. */
  const putOff = new Set<string>();
  const cashIn: number[] = [];
  const receipts: (FiscalReference & { shift: number })[] = [];
  /** What the service has reckoned for each buyer with points, the newest last. */
  const points = new Map<string, { asked?: number; spent: number; sum: number }[]>();
  /** What the register has printed last answers these questions of the cashier's with yes. */
  const paper = { receipt: '', cash: '' };
  /** The sale that stands on the paper: another one may have the same sum. */
  let saleOnPaper = '';
  let saleToPrint = '';
  function showReceipt(question: string, saleId = saleToPrint) {
    paper.receipt = question;
    saleOnPaper = saleId;
  }
  /** Nor does he take the paper of the customer before for this one's, though the program may end before it is asked for. */
  const begun = new Set<string>();
  function beginPaper({ params }: Statement) {
    for (const [index, value] of params.entries()) {
      if (!String(value).startsWith('{"kind":"printing"')) continue;
      saleToPrint = String(params.at(-1));
      const id = `${saleToPrint} ${params[index - 1]}`;
      if (!begun.has(id)) paper.receipt = '';
      begun.add(id);
    }
  }
  async function isOnPaper({ why }: Question): Promise<boolean> {
    // Of a sale that has failed only a notice is left, with the id of its receipt.
    const sql = `SELECT id FROM operation WHERE id IN (SELECT value FROM json_each(?))
      AND ? IN (id, obj ->> '$.sale.obj' ->> '$.id')`;
    return (await database.all(sql, [JSON.stringify(why?.ids ?? []), saleOnPaper])).length > 0;
  }

  const module = isInUzbekistan ? openFiscalModule(showReceipt) : undefined;
  const book = new TestBook();
  const registry = new FRProvider();
  const register = new TestRegister(book, '1.20');
  const { memory } = register;
  register.memory = async () => {
    // Like most registers it may still be printing while it tells what it remembers.
    const { isFinal: _, ...told } = await memory.call(register);
    return isUncounted ? { ...told, documentNumber: 1 } : told;
  };
  registry.setDriver(new RegisterDriver(register, inTurnAt('the register of the days')));
  const operations = fiscalOperations({ registry, makeFRprovider() {}, getCOMPortList: async () => [] });

  /** A receipt that comes out though the program has heard nothing, by now maybe the next one; the register then tells. */
  let late: { print: () => Promise<unknown>; readings: number } | undefined;
  async function finishPrinting(isReading: boolean) {
    if (!late || (isReading && late.readings-- > 0)) return;
    const { print } = late;
    late = undefined;
    await print().catch(() => {});
  }

  /** One run of the program: after its end nothing of it reaches the world any more. */
  let end = () => {};
  function begin() {
    // Two programs never run at once: whatever the one before still does ends here.
    end();
    let isOver = false;
    end = () => {
      isOver = true;
    };
    const live = () => {
      isOver ||= random.chance(weather.kill);
      if (isOver) throw new Killed();
    };
    /** `lose` and `refuse` answer or fail as this part of the world does. */
    async function reach<T>(
      work: () => T | Promise<T>,
      lose: () => T,
      refuse?: () => T,
      share = weather.lose,
    ): Promise<T> {
      live();
      if (refuse && random.chance(weather.refuse)) return refuse();
      if (random.chance(share)) return lose();
      const answer = await work();
      live();
      return random.chance(share) ? lose() : answer;
    }
    const fail = (error: unknown) => () => {
      throw error;
    };

    async function callRegister(name: keyof typeof operations, ...payload: unknown[]): Promise<unknown> {
      const operation = operations[name] as (...payload: unknown[]) => unknown;
      const lose = fail(DeviceNotFound);
      await finishPrinting(name === 'memstate');
      if (name !== 'receipt' && name !== 'cash') return reach(() => operation(...payload), lose);
      let isBegun = false;
      // From here on the cashier sees whether a new one comes out.
      paper[name] = '';
      const saleId = saleToPrint;
      const print = async () => {
        isBegun = true;
        const answer = await operation(...payload);
        if (name === 'cash') {
          const { value, isOutcome } = (payload[0] as { cash: CashRecord }).cash;
          if (!isOutcome) cashIn.push(toKopecks(value));
          const question = isOutcome ? 'shift.was-cash-out-printed' : 'shift.was-cash-in-printed';
          paper.cash = coreTxt(question, { sum: formatPrice(toKopecks(value)) });
          return answer;
        }
        const { lastdoc } = answer as ReceiptResult;
        receipts.push({ ...lastdoc, shift: book.state.shift.number });
        const { rec } = payload[0] as { rec: FiscalReceiptRecord };
        const question = rec.receiptType === 'SaleReturn' ? 'receipt.was-return-printed' : 'receipt.was-printed';
        showReceipt(saleTxt(question, { sum: formatPrice(toKopecks(lastdoc.sum)) }), saleId);
        return answer;
      };
      const breakOff = () => {
        if (!isBegun && random.chance(0.5)) late = { print, readings: random.int(0, 20) };
        return lose();
      };
      return reach<unknown>(print, breakOff, fail(OutOfPaperException));
    }

    /** The cashier may be too busy to look. */
    async function answer(question: Question, withdrawn?: AbortSignal): Promise<boolean | undefined> {
      live();
      const { title, mustBeAnswered, yes } = question;
      if (title === saleTxt('debt.question')) return true;
      if (money.isMeant(question)) {
        const answer = await money.answer(question, withdrawn);
        if (withdrawn?.aborted) return undefined;
        const word = answer === undefined ? 'no answer' : answer ? question.yes : question.no;
        story.push(`${[title, question.text, question.details].filter(Boolean).join('\n')}
  → ${word}`);
        return answer;
      }
      // In the evening nothing is left open.
      const isAnswered = () => weather === FINE || random.chance(0.5);
      if (mustBeAnswered) return isAnswered();
      // Whoever has paid goes on with his receipt: nothing is to be recorded.
      if (yes === saleTxt('app.compared')) return isAnswered() || undefined;
      if (random.chance(weather.lose)) return undefined;
      const compared = [saleTxt('return.to-this-card'), saleTxt('return.by-this-receipt')];
      // Sums hold together on the screen.
      const read = title.replaceAll('\u00a0', ' ');
      if (read === paper.receipt) return isOnPaper(question);
      return [paper.cash, coreTxt('shift.too-old'), ...compared].includes(read);
    }

    async function tellOfOthers() {
      if (slipOfOthers) await database.batch(knowSlip(slipOfOthers));
      slipOfOthers = undefined;
    }
    const driver = ownTerminal.connect((...call) => reach(call[0], call[1], call[2], weather.silence));
    const terminal = createSaleTerminal(driver, 'days');

    return {
      isOver: () => isOver,
      /** To be called where the program touches the world: it may end there. */
      live,
      database: {
        async all(sql, params) {
          if (isOver) throw new Killed();
          return database.all(sql, params);
        },
        run: (sql, params) => reach(() => database.run(sql, params), fail(new Error('диск полон'))),
        batch(statements) {
          const write = async () => {
            await database.batch(statements.filter((one) => !spoil(one)));
            statements.forEach(beginPaper);
            statements.forEach(accounts.watch);
            const totals = statements.find(({ sql }) => sql.includes("'$.totals', json_object"));
            if (totals) cards.hear((totals.params[0] as string | null) ?? undefined);
            const queued = statements.filter(({ sql }) => sql.startsWith('INSERT OR IGNORE INTO documents'));
            written.push(...queued.map(({ params }) => String(params[0])));
          };
          return reach(write, fail(new Error('диск полон')));
        },
      } satisfies CoreDatabase,
      send: module ? module.connect(reach) : (callRegister as SendToRegister),
      terminal: {
        move: terminal.move,
        async ask(request: MoveRequest, onSilence?: OnSilence) {
          await tellOfOthers();
          return terminal.ask(request, onSilence);
        },
      } satisfies SaleTerminal,
      /** Its provider. */
      terminalName: 'days',
      /** Compares the terminal's totals, like the end of a shift; answers the slip that tells them. */
      async compareTotals(compare = driver.resultsRevise!) {
        const at = Date.now();
        const before = comparingAt;
        comparingAt = at;
        const { receiptData } = await compare();
        await money.noteUntold();
        const totals = { slip: receiptData, isShared, at, before };
        isShared = false;
        return totals;
      },
      /** The service's client, as the sender of documents knows it. */
      post({ path, body }: { path: string; body: ServiceSale }) {
        const keep = () => void documents.set(idOf(body), { path, body });
        const refuse = () => {
          putOff.add(idOf(body));
          throw new DravikError([{ code: 1, error: 'Смена ещё не загружена', moreInfo: '' }], 412);
        };
        return reach<void>(keep, fail(DravikError.fromString(ErrorMessage.NetworkError)), refuse);
      },
      /** Everybody has a hundred points. */
      recalculate(request: RecalcRequest) {
        const reckon = () => {
          const id = request.counterpartyId;
          const bonus = { programId: '', programName: 'Свои люди', balance: 100 };
          const meta = { type: 'counterparty', id, idType: 'native' } as const;
          const answer = recalculate(request, { id, meta, name: id, bonus }, false, () => 0);
          const reckoned = { asked: request.bonusToSpend, spent: answer.bonusToSpend, sum: answer.sum };
          points.set(id, [...(points.get(id) ?? []), reckoned]);
          return answer;
        };
        return reach(reckon, fail(DravikError.fromString(ErrorMessage.NetworkError)));
      },
      askCashier(question: Question, withdrawn?: AbortSignal): Promise<boolean | undefined> {
        windows += 1;
        return answer(question, withdrawn).finally(() => {
          windows -= 1;
        });
      },
    };
  }

  return {
    begin,
    story,
    module,
    accounts,
    money,
    cards: getCards,
    /** Another terminal stands there. */
    setCards(book: CardBook) {
      cards = book;
    },
    terminal: ownTerminal,
    /** Another account of this workstation takes as much as the last customer was to pay. */
    sellForOthers() {
      const { sum } = accounts.requests.at(-1) ?? { sum: 100 };
      const id = `other ${ownTerminal.moves.length}`;
      slipOfOthers = { id, at: Date.now(), slip: ownTerminal.sellForOthers(id, sum) };
      isShared = true;
    },
    books: { documents, written, putOff, receipts, points, cashIn, register: book },
    /** Nobody closes the shift, and the register prints no receipt in it any more. */
    passNight() {
      const { shift } = book.state;
      book.add('', { shift: { ...shift, openedAt: shift.openedAt - 25 * 3_600_000 } });
    },
    /** Nobody does anything behind a window. */
    async untilAnswered() {
      do await turn();
      while (windows > 0);
    },
    weather: () => weather,
    setWeather: (next: Weather) => {
      weather = next;
    },
  };
}
