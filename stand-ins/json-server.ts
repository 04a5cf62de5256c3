import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';

export interface Call {
  /** Method and path: "GET /status". */
  name: string;
  headers: IncomingMessage['headers'];
  // biome-ignore lint/suspicious/noExplicitAny: a stand-in reads what the register sent as it comes
  body: any;
}

/** "silence": no answer ever; "drop": the connection breaks. With a content type of its own a text goes out as it is. */
export type Answer = { status?: number; headers?: Record<string, string>; body?: unknown } | 'silence' | 'drop';

const readBody = async (text: string) => text && JSON.parse(text);

/** A small JSON server on this workstation, on a free port unless one is given; with a certificate it speaks HTTPS. */
export async function startJsonServer(
  answer: (call: Call) => Answer | Promise<Answer>,
  port = 0,
  certificate?: { key: string; cert: string },
  host = '127.0.0.1',
) {
  const serve: RequestListener = async (request, response) => {
    let text = '';
    for await (const chunk of request) text += chunk;
    const name = `${request.method} ${request.url}`;
    const reply = await readBody(text)
      .then((body) => answer({ name, headers: request.headers, body }))
      .catch((error: unknown): Answer => ({ status: 400, body: { message: String(error) } }));
    if (reply === 'drop') request.socket.destroy();
    if (typeof reply === 'string') return;
    const { status = 200, headers = {}, body = {} } = reply;
    response.writeHead(status, { 'Content-Type': 'application/json', ...headers });
    // As bytes: Node takes longer to count those of a long text than to make them.
    response.end(status === 204 ? undefined : 'Content-Type' in headers ? body : Buffer.from(JSON.stringify(body)));
  };
  const server = certificate ? createSecureServer(certificate, serve) : createServer(serve);
  server.listen(port, host);
  await once(server, 'listening');
  return {
    url: `${certificate ? 'https' : 'http'}://${host}:${(server.address() as AddressInfo).port}`,
    async stop() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}
