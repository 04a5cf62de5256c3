/** Small texts that outlast the end of the program. */
export interface TextFiles {
  readFile(path: string): Promise<string | null>;
  writeFile(path: string, content: string): Promise<void>;
}

/** A receipt may wait for its terminal while the next customers pay. */
const KEPT = 100;

/**
 * What a driver must know of a request after a restart, found again by the sale's own name for it: where the terminal itself
 * can't be asked by that name. One that answers at once, and then runs on, is followed by `FollowedRequests` on top of it.
 */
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
