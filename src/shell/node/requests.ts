import { decode } from '../codec.ts';
import type { FromMain, ToMain } from '../messages.ts';
import type { ShellWindow } from './window.ts';

export type RequestServer = (values: unknown[], from: ShellWindow) => unknown;

const servers = new Map<string, RequestServer>();

/** Answers the requests of our own pages under this name, from now to the end of the process. */
export function serveRequest(name: string, server: RequestServer) {
  servers.set(name, server);
}

/** Answers what a page has asked, each call as soon as its answer is there. */
export function answerRequests(text: string, from: ShellWindow, post: (message: FromMain) => void) {
  for (const line of text.split('\n')) {
    const [, id, name, values] = decode(line) as ToMain;
    answer(name, values, from)
      .then((value) => post(['answer', id, value]))
      // Also when the answer holds what cannot leave this process.
      .catch((failure: unknown) => post(['failure', id, String(failure)]));
  }
}

async function answer(name: string, values: unknown[], from: ShellWindow): Promise<unknown> {
  const server = servers.get(name);
  if (!server || !from.mayRequest) throw new Error(`No handler registered for '${name}'`);
  return server(values, from);
}
