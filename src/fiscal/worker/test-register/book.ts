import { appendFileSync, existsSync, mkdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Kopecks } from '#shared/domain/money.ts';
import type { LastReceipt } from '../../records.ts';

/** All that a register knows about its past. */
export interface BookState {
  documentNumber: number;
  shift: { isOpen: boolean; number: number; openedAt: number; receipts: number };
  cash: Kopecks;
  totals: { in: Kopecks; out: Kopecks };
  lastReceipt?: LastReceipt;
}

interface Entry {
  at: number;
  text: string;
  state: BookState;
}

const EMPTY: BookState = {
  documentNumber: 0,
  shift: { isOpen: false, number: 0, openedAt: 0, receipts: 0 },
  cash: 0 as Kopecks,
  totals: { in: 0 as Kopecks, out: 0 as Kopecks },
};

function readEntries(path: string): Entry[] {
  if (!existsSync(path)) return [];
  const bytes = readFileSync(path);
  // What follows the last line end was cut off by the end of the process: that document was never registered.
  const end = bytes.lastIndexOf('\n') + 1;
  truncateSync(path, end);
  const lines = bytes.toString('utf8', 0, end).split('\n').slice(0, -1);
  return lines.map((line) => JSON.parse(line));
}

/**
 * The memory of the test register: documents with the state after each. With the path of a paper file it outlives the
 * process like that of a real register: people read the paper, the register reads the book beside it.
 */
export class TestBook {
  readonly #entries: Entry[];
  readonly #paperPath: string | undefined;

  constructor(paperPath?: string) {
    this.#paperPath = paperPath;
    this.#entries = paperPath ? readEntries(`${paperPath}.book`) : [];
    if (!paperPath) return;
    mkdirSync(dirname(paperPath), { recursive: true });
    // The process may have ended between the two files.
    writeFileSync(
      paperPath,
      this.textsSince(0)
        .map((text) => `${text}\n`)
        .join('\n'),
    );
  }

  get state(): BookState {
    return this.#entries.at(-1)?.state ?? EMPTY;
  }

  /** Documents since a moment, as they were printed. */
  textsSince(moment: number): string[] {
    return this.#entries.filter(({ at, text }) => at >= moment && text).map(({ text }) => text);
  }

  /** A document stands from the moment when its line is written; one without a text has no paper. */
  add(text: string, change: Partial<BookState>): void {
    const entry: Entry = { at: Date.now(), text, state: { ...this.state, ...change } };
    const before = this.#entries.length > 0 ? '\n' : '';
    if (this.#paperPath) appendFileSync(`${this.#paperPath}.book`, `${JSON.stringify(entry)}\n`);
    this.#entries.push(entry);
    if (this.#paperPath && text) appendFileSync(this.#paperPath, `${before}${text}\n`);
  }
}
