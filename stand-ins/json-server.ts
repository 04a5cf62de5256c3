import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface Call {
  /** Method and path: "GET /status". */
  name: string;
  headers: IncomingMessage['headers'];
  // biome-ignore lint/suspicious/noExplicitAny: a stand-in reads what the register sent as it comes
  body: any;
}

/** "silence": no answer ever; "drop": the connection breaks. */
export type Answer = { status?: number; body?: unknown } | 'silence' | 'drop';

/** A small JSON server on this workstation, on a free port unless one is given. */
export async function startJsonServer(answer: (call: Call) => Answer | Promise<Answer>, port = 0) {
  const server = createServer(async (request, response) => {
    let text = '';
    for await (const chunk of request) text += chunk;
    const call = { name: `${request.method} ${request.url}`, headers: request.headers, body: text && JSON.parse(text) };
    const reply = await answer(call);
    if (reply === 'drop') request.socket.destroy();
    if (typeof reply === 'string') return;
    const { status = 200, body = {} } = reply;
    response.writeHead(status, { 'Content-Type': 'application/json' });
    response.end(status === 204 ? undefined : JSON.stringify(body));
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async stop() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}
