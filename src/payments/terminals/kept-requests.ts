/** Small texts that outlast the end of the program. */
export interface TextFiles {
  readFile(path: string): Promise<string | null>;
  writeFile(path: string, content: string): Promise<void>;
}

/** A sale asks about its newest requests only. */
const KEPT = 20;

/** What a driver must know of a request after a restart, found again by the sale's own name for it. */
export class KeptRequests<Known> {
  readonly #files: TextFiles;
  readonly #path: string;

  constructor(files: TextFiles, path: string) {
    this.#files = files;
    this.#path = path;
  }

  async keep(id: string, known: Known) {
    // An unreadable file costs a question to the cashier, not the payment.
    const others = (await this.#readAll().catch(() => [])).filter(([other]) => other !== id);
    await this.#files.writeFile(this.#path, JSON.stringify([...others, [id, known]].slice(-KEPT)));
  }

  async find(id: string): Promise<Known | undefined> {
    return (await this.#readAll()).find(([known]) => known === id)?.[1];
  }

  /** Nothing was asked of the terminal since. */
  async isNewest(id: string): Promise<boolean> {
    return (await this.#readAll()).at(-1)?.[0] === id;
  }

  async #readAll() {
    return JSON.parse((await this.#files.readFile(this.#path)) ?? '[]') as [id: string, known: Known][];
  }
}
