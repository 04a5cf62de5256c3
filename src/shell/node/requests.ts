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
    const fail = (failure: unknown) => post(['failure', id, String(failure)]);
    const settle = (value: unknown) => {
      try {
        post(['answer', id, value]);
      } catch (failure) {
        // The answer holds what cannot leave this process.
        fail(failure);
      }
    };
    try {
      const server = servers.get(name);
      if (!server || !from.mayRequest) throw new Error(`No handler registered for '${name}'`);
      const answer = server(values, from);
      // One that is there goes back at once: waiting a turn would cost more than the call itself.
      if (answer instanceof Promise) answer.then(settle, fail);
      else settle(answer);
    } catch (failure) {
      fail(failure);
    }
  }
}
