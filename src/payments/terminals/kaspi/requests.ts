/** Small texts that outlast the end of the program. */
export interface TextFiles {
  readFile(path: string): Promise<string | null>;
  writeFile(path: string, content: string): Promise<void>;
}

/** What came of a request at first: the terminal's number for it, or its word why there is none. */
export type KeptRequest = { readonly processId: string } | { readonly advice: string };

const FILE = 'kaspi-requests.json';
/** A sale asks about its newest requests only. */
const KEPT = 20;

/** Finds the terminal's process again by the sale's own name for the request, also after a restart. */
export function createKeptRequests(files: TextFiles) {
  const readAll = async () => JSON.parse((await files.readFile(FILE)) ?? '[]') as [id: string, request: KeptRequest][];
  return {
    async keep(id: string, request: KeptRequest) {
      // An unreadable file costs a question to the cashier, not the payment.
      const others = (await readAll().catch(() => [])).filter(([known]) => known !== id);
      await files.writeFile(FILE, JSON.stringify([...others, [id, request]].slice(-KEPT)));
    },
    find: async (id: string) => (await readAll()).find(([known]) => known === id)?.[1],
  };
}
export type KeptRequests = ReturnType<typeof createKeptRequests>;
