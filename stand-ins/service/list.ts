import type { PageParams, ServicePage } from '#api/contract.ts';

const MOSCOW = 3 * 3_600_000;
const LIMIT = 100;
const MOST = 1000;

/** The service's clock as its answers write it. */
export const now = (ago = 0) => new Date(Date.now() - ago + MOSCOW).toISOString().replace('T', ' ').slice(0, -1);

type Entry<Row> = { row: Row; changed: string };

/** Rows that registers load page by page, in the order of their ids, and of which they ask later what has changed. */
export class List<Row extends { id: string }> {
  readonly #entries = new Map<string, Entry<Row>>();
  readonly #removed = new Map<string, string>();
  #ids: string[] | undefined;

  constructor(rows: Iterable<Row>) {
    for (const row of rows) this.put(row);
  }

  get size() {
    return this.#entries.size;
  }

  get(id: string): Row | undefined {
    return this.#entries.get(id)?.row;
  }

  /** In the order in which they were made. */
  rows(): Row[] {
    return Array.from(this.#entries.values(), ({ row }) => row);
  }

  put(row: Row) {
    if (!this.#entries.has(row.id)) this.#ids = undefined;
    this.#entries.set(row.id, { row, changed: now() });
    this.#removed.delete(row.id);
  }

  change(id: string, change: Partial<Row>) {
    const row = this.get(id);
    if (row) this.put({ ...row, ...change });
  }

  remove(id: string) {
    if (!this.#entries.delete(id)) return;
    this.#ids = undefined;
    this.#removed.set(id, now());
  }

  page({ limit, offset, offsetId = '', updatedFrom, search }: Texts<PageParams>): ServicePage<Row> {
    const moment = now();
    const most = Math.min(Number(limit ?? LIMIT), MOST);
    const words = search?.toLowerCase().split(/\s+/) ?? [];
    this.#ids ??= [...this.#entries.keys()].sort();
    let ids = this.#ids;
    if (updatedFrom !== undefined) ids = ids.filter((id) => this.#entries.get(id)!.changed >= updatedFrom);
    if (words.length > 0) ids = ids.filter((id) => hasWords(this.get(id)!, words));
    const start = offsetId ? firstAfter(offsetId, ids) : Number(offset ?? 0);
    const rows = ids.slice(start, start + most).map((id) => this.get(id)!);
    const isLast = start + most >= ids.length;
    return {
      meta: { size: ids.length, limit: most, offsetId: isLast ? undefined : rows.at(-1)?.id, moment },
      rows,
      ...(updatedFrom !== undefined && {
        removed: [...this.#removed].filter(([, gone]) => gone >= updatedFrom).map(([id]) => id),
      }),
    };
  }
}

/** Where the ids behind this one begin; one by one, the last pages of a long list would take as long as the register's work. */
function firstAfter(id: string, sorted: readonly string[]): number {
  let [start, end] = [0, sorted.length];
  while (start < end) {
    const middle = (start + end) >> 1;
    if (sorted[middle]! > id) end = middle;
    else start = middle + 1;
  }
  return start;
}

/** A query carries texts alone. */
export type Texts<Params> = { [Name in keyof Params]?: string };

function hasWords(row: object, words: string[]): boolean {
  const text = Object.values(row)
    .filter((value) => typeof value === 'string')
    .join(' ')
    .toLowerCase();
  return words.every((word) => text.includes(word));
}
