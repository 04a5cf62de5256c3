import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/**
 * What the next receipt meets. With "paper-after" and "lost" it stands in the register, and so it does when the library
 * takes its whole process down ("crash"); nothing is registered with "paper-before" and while the library hangs.
 */
export type Fault = 'paper-before' | 'paper-after' | 'lost' | 'crash' | 'hang';

/** All that a register knows, in a file: it outlives the process that a library runs in. Tests read and change it. */
export interface Memory {
  isShiftOpen: boolean;
  shiftNumber: number;
  documentNumber: number;
  receiptNumber: number;
  lastReceipt?: { document: number; number: number; total: number; at: string };
  cash: number;
  hasPaper: boolean;
  /** A registered document waits for new paper. */
  isCut: boolean;
  /** A receipt that was begun: its lines so far. */
  open?: string[];
  paper: string[];
  fault?: Fault;
  /** No line with this text comes onto a receipt. */
  refused?: string;
  /** Milliseconds that a receipt takes to come out; the register goes on with it whatever becomes of the library. */
  printTime?: number;
  /** Nobody outside knows whether it tells what it remembers while it prints, or keeps everybody waiting. */
  tellsWhilePrinting?: boolean;
  /** The receipt that is coming out, and what the register remembers from then on. */
  coming?: { at: number; memory: Memory };
}

export interface PlayedReceipt {
  title: string;
  lines: string[];
  /** In roubles; negative for money that leaves the drawer. */
  total: number;
  cash: number;
}

const NEW: Memory = {
  isShiftOpen: false,
  shiftNumber: 0,
  documentNumber: 0,
  receiptNumber: 0,
  cash: 0,
  hasPaper: true,
  isCut: false,
  paper: [],
};

export type Reason = 'connection' | 'paper' | 'shift closed' | 'shift open' | 'unfinished' | 'unknown';

export class Refusal extends Error {
  readonly reason: Reason;

  constructor(reason: Reason, message = 'Операция невозможна') {
    super(message);
    this.reason = reason;
  }
}

const rest = (milliseconds: number) =>
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, Math.max(0, milliseconds));

/** As a native function that never returns. */
export const hang = () => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0);

export const signOf = (document: number) => String(2_000_000_000 + document);

/** The device behind every played library: it keeps its shift and its documents, and prints. */
export class PlayedRegister {
  readonly #path: string;
  /** Whether a document that waited for paper is printed to its end without being told. */
  readonly #resumes: boolean;

  constructor(path: string, resumes = false) {
    this.#path = path;
    this.#resumes = resumes;
  }

  get memory(): Memory {
    const memory: Memory = existsSync(this.#path) ? JSON.parse(readFileSync(this.#path, 'utf8')) : NEW;
    const { coming, tellsWhilePrinting } = memory;
    if (!coming || (tellsWhilePrinting && Date.now() < coming.at)) return memory;
    rest(coming.at - Date.now());
    return coming.memory;
  }

  /** Nothing else is printed before the receipt is out. */
  #finishReceipt() {
    const { coming } = this.memory;
    if (coming) rest(coming.at - Date.now());
  }

  change(change: Partial<Memory>): void {
    writeFileSync(this.#path, JSON.stringify({ ...this.memory, ...change }));
  }

  openShift(cashier: string): void {
    const { isShiftOpen, shiftNumber, documentNumber } = this.memory;
    if (isShiftOpen) throw new Refusal('shift open', 'Смена открыта');
    this.print(`ОТКРЫТИЕ СМЕНЫ ${shiftNumber + 1}\n${cashier}`);
    this.change({
      isShiftOpen: true,
      shiftNumber: shiftNumber + 1,
      documentNumber: documentNumber + 1,
      receiptNumber: 0,
    });
  }

  closeShift(cashier: string): void {
    const { isShiftOpen, shiftNumber, documentNumber } = this.memory;
    if (!isShiftOpen) throw new Refusal('shift closed', 'Смена закрыта');
    this.print(`ЗАКРЫТИЕ СМЕНЫ ${shiftNumber}\n${cashier}`);
    this.change({ isShiftOpen: false, documentNumber: documentNumber + 1 });
  }

  receipt({ title, lines, total, cash }: PlayedReceipt): void {
    this.#finishReceipt();
    const { fault, isShiftOpen, printTime } = this.memory;
    this.change({ fault: undefined });
    const before = this.memory;
    if (fault === 'hang') hang();
    if (fault === 'paper-before') this.change({ hasPaper: false });
    if (!isShiftOpen) throw new Refusal('shift closed', 'Смена закрыта');
    this.print([title, ...lines, `ИТОГ ${total.toFixed(2)}`].join('\n'));
    const memory = this.memory;
    const [document, number] = [memory.documentNumber + 1, memory.receiptNumber + 1];
    const lastReceipt = { document, number, total, at: new Date().toLocaleString('sv') };
    this.change({
      documentNumber: document,
      receiptNumber: number,
      cash: memory.cash + cash,
      lastReceipt,
      open: undefined,
    });
    if (printTime) {
      const coming = { at: Date.now() + printTime, memory: this.memory };
      writeFileSync(this.#path, JSON.stringify({ ...before, open: undefined, coming }));
      if (!fault) this.#finishReceipt();
    }
    if (fault === 'crash') process.kill(process.pid, 'SIGKILL');
    if (fault === 'lost') throw new Refusal('connection', 'Нет связи');
    if (fault === 'paper-after') {
      this.change({ hasPaper: false, isCut: true });
      throw new Refusal('paper', 'Нет бумаги');
    }
  }

  /** Puts lines on the receipt that was begun. */
  add(...lines: string[]): void {
    const { open, refused } = this.memory;
    if (!open) throw new Refusal('unknown', 'Чек закрыт');
    if (refused && lines.some((line) => line.includes(refused))) throw new Refusal('unknown');
    this.change({ open: [...open, ...lines] });
  }

  /** Registers what was begun. What the customer gave beyond the total is his change. */
  closeReceipt(isSale: boolean, { total, cash }: { total: number; cash: number }, ...lastLines: string[]): void {
    this.receipt({
      title: isSale ? 'ПРИХОД' : 'ВОЗВРАТ',
      lines: [...(this.memory.open ?? []), ...lastLines],
      total,
      cash: (isSale ? 1 : -1) * Math.min(cash, total),
    });
  }

  moveCash(amount: number): void {
    this.print(`${amount < 0 ? 'ВЫПЛАТА' : 'ВНЕСЕНИЕ'} ${Math.abs(amount).toFixed(2)}`);
    this.change({ cash: this.memory.cash + amount });
  }

  print(text: string): void {
    this.#finishReceipt();
    const { hasPaper, isCut, paper } = this.memory;
    if (!hasPaper) throw new Refusal('paper', 'Нет бумаги');
    if (isCut && !this.#resumes) throw new Refusal('unfinished', 'Не допечатан документ');
    this.change({ isCut: false, paper: [...paper, text] });
  }

  continuePrint(): void {
    const { hasPaper, isCut } = this.memory;
    if (!hasPaper) throw new Refusal('paper', 'Нет бумаги');
    if (!isCut) throw new Refusal('unknown', 'Нечего допечатывать');
    this.change({ isCut: false });
  }
}
