import type { ConnectOverCDPTransport } from 'playwright';
import { Agent, type Dispatcher, WebSocket } from 'undici';

/** Leaves out the offer to compress. */
const plain = new Agent().compose((dispatch) => (options, handler) => {
  const { 'sec-websocket-extensions': _, ...headers } = options.headers as Record<string, string>;
  return dispatch({ ...options, headers }, handler);
}) as Dispatcher;

/** Speaks to a browser on this machine. Playwright's own connection compresses each message: a quarter of what a scenario costs its test. */
export async function connectDevtools(address: string): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(address, { dispatcher: plain });
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message)),
    close: () => socket.close(),
  };
  // Each in a turn of its own: what waited for one message goes on before the next.
  socket.addEventListener('message', ({ data }) => setImmediate(() => transport.onmessage?.(JSON.parse(data))));
  socket.addEventListener('close', ({ reason }) => setImmediate(() => transport.onclose?.(reason)));
  await new Promise((resolve, reject) => {
    socket.addEventListener('open', resolve);
    socket.addEventListener('close', () => reject(new Error(`The browser at ${address} takes no connection`)));
  });
  return transport;
}
