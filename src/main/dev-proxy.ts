import { createServer, type IncomingMessage, request as requestPlainly, type ServerResponse } from 'node:http';
import { request } from 'node:https';
import { logger } from '#shared/logger/logger.ts';
import { corsEnvData } from '#shared/run/build.ts';

const OPEN_TO_ALL = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': '*',
  'access-control-allow-headers': '*, authorization',
  'access-control-expose-headers': '*',
};

/** Passes /https://host/path on to that host, and lets a page of any origin read the answer. */
function pass(incoming: IncomingMessage, outgoing: ServerResponse) {
  const refuse = (status: number, reason: string) => outgoing.writeHead(status, OPEN_TO_ALL).end(reason);
  const { method, headers, url = '' } = incoming;
  // A link or a picture on some web page must not reach the service through here.
  if (!headers.origin && !headers['x-requested-with']) return refuse(400, 'Origin or x-requested-with is missing');
  if (method === 'OPTIONS') return refuse(204, '');
  const address = url.slice(1);
  if (!address.startsWith('https://') || !URL.canParse(address)) return refuse(404, 'No such host');
  const { origin, host, ...passed } = headers;
  // The sample shop speaks plain HTTP, as all that runs on this machine does for the settings.
  const target = new URL(address);
  const isHere = target.hostname === 'localhost';
  if (isHere) target.protocol = 'http:';
  const further = (isHere ? requestPlainly : request)(target, { method, headers: passed }, (answer) => {
    outgoing.writeHead(answer.statusCode ?? 502, { ...answer.headers, ...OPEN_TO_ALL });
    answer.pipe(outgoing);
  });
  further.on('error', ({ message }) => (outgoing.headersSent ? outgoing.destroy() : refuse(502, message)));
  outgoing.on('close', () => further.destroy());
  incoming.pipe(further);
}

/** In a development run: a proxy for pages that come from the development server. */
export function enableCorsProxyForDev() {
  if (!corsEnvData.corsProxyPrefix) return;
  const { corsProxyPort: port } = corsEnvData;
  createServer(pass)
    .on('error', (failure) => logger.error('The development proxy has not started', failure))
    .listen(port, 'localhost', () => logger.info(`Development proxy: http://localhost:${port}`));
}
