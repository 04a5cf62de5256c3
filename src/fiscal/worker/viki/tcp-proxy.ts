import { connect, type Socket } from 'node:net';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { NativeLibraryError } from '../../errors.ts';
import type { VikiDiscoveryApi, VikiPrinterApi } from '../../viki/client.ts';
import type { FRLogger } from '../logger.ts';
import { parseTaxationTypesFromInfoKkt } from './fiscal-params.ts';
import { buildCommandPacket, parsePiritResponsePacket, piritResponseLength } from './pirit-packets.ts';

export interface TcpEndpoint {
  host: string;
  port: number;
}

type ProxyApi = Pick<VikiDiscoveryApi, 'host'> & Pick<VikiPrinterApi, 'tcpProxyGet'>;

/** Asks for the mask of registered tax systems, which comes back in the first field. Not checked against a register. */
const READ_TAX_SYSTEMS_COMMAND = 0x02;
const SUCCESS = '00';
const EXCHANGE_LIMIT = 3000;
const LOCAL_HOST = '127.0.0.1';

const formatEndpoint = ({ host, port }: TcpEndpoint): string => `${host}:${port}`;
const extractConnectionHost = (baseUrl: string): string => new URL(baseUrl).hostname;

/** A service on another machine that names its own loopback means that machine. */
function resolveTcpProxyHost(host: string, serviceHost: string): string {
  return host === 'localhost' || host.startsWith('127.') ? serviceHost : host;
}

export function parseTcpProxyEntry(entry: unknown): TcpEndpoint | undefined {
  if (Array.isArray(entry)) {
    const [host, port] = entry;
    const number = Number(port);
    return typeof host === 'string' && host.trim() && Number.isFinite(number) && number > 0
      ? { host: host.trim(), port: number }
      : undefined;
  }
  if (typeof entry === 'number') return { host: LOCAL_HOST, port: entry };
  const [, host, port] = /^([^:]+):(\d+)$/.exec(String(entry).trim()) ?? [];
  return host && port ? { host, port: Number(port) } : undefined;
}

/** In the order of trying: those on the service's own machine first, none twice. */
export function listTcpProxyEndpoints(entries: readonly unknown[], vikiApiHost: string): TcpEndpoint[] {
  const serviceHost = extractConnectionHost(vikiApiHost);
  const endpoints = new Map<string, TcpEndpoint>();
  for (const entry of entries) {
    const parsed = parseTcpProxyEntry(entry);
    if (!parsed) continue;
    const endpoint = { ...parsed, host: resolveTcpProxyHost(parsed.host, serviceHost) };
    endpoints.set(formatEndpoint(endpoint), endpoint);
  }
  const isOnService = ({ host }: TcpEndpoint) => host === serviceHost;
  const all = [...endpoints.values()];
  return [...all.filter(isOnService), ...all.filter((endpoint) => !isOnService(endpoint))];
}

/** Reads one answer from the first byte through the checksum. */
export function readPiritResponse(socket: Socket, timeoutMs: number): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    let received = Buffer.alloc(0);

    function settle(finish: () => void) {
      clearTimeout(timer);
      socket.off('data', onData).off('error', onError).off('close', onClose);
      finish();
    }
    function tryToFinish() {
      try {
        const length = piritResponseLength(received);
        if (length) settle(() => resolve(received.subarray(0, length)));
      } catch (error) {
        settle(() => reject(error));
      }
    }
    const fail = (message: string) => settle(() => reject(new NativeLibraryError(undefined, message)));
    const onData = (chunk: Buffer) => {
      received = Buffer.concat([received, chunk]);
      tryToFinish();
    };
    const onError = (error: Error) => settle(() => reject(error));
    const onClose = () => (received.length > 0 ? tryToFinish() : fail('Connection closed before response'));
    const onTimeout = () =>
      fail(`Timeout (${timeoutMs}ms). Received ${received.length} bytes: ${received.toString('hex')}`);

    // A thread that was held up first reads what has come meanwhile.
    const timer = setTimeout(() => setImmediate(onTimeout), timeoutMs);
    socket.on('data', onData).on('error', onError).on('close', onClose);
  });
}

async function readTaxSystemMask({ host, port }: TcpEndpoint, password: string | undefined): Promise<number> {
  const socket = connect(port, host);
  try {
    // Sent as soon as the connection stands; one limit holds for both.
    socket.write(buildCommandPacket({ password, commandCode: READ_TAX_SYSTEMS_COMMAND }));
    const { errorCode, fields } = parsePiritResponsePacket(await readPiritResponse(socket, EXCHANGE_LIMIT));
    if (errorCode !== SUCCESS) throw new NativeLibraryError(Number.parseInt(errorCode, 16), `Ошибка ККТ ${errorCode}`);
    const mask = Number(fields[0]);
    if (!Number.isInteger(mask)) throw new NativeLibraryError(undefined, 'ККТ не сообщила маску СНО');
    return mask;
  } finally {
    socket.on('error', () => {}).destroy();
  }
}

export async function tryReadTaxSystemMaskFromEndpoint(
  endpoint: TcpEndpoint,
  log: FRLogger,
  password?: string,
): Promise<number | undefined> {
  const place = formatEndpoint(endpoint);
  try {
    const mask = await readTaxSystemMask(endpoint, password);
    log.info(`VikiDriver: СНО прочитана через TCPProxy ${place}`);
    return mask;
  } catch (error) {
    log.warn(`VikiDriver: не удалось прочитать СНО через TCPProxy ${place}: ${(error as Error).message}`);
    return undefined;
  }
}

export async function readTaxSystemMaskFromEndpoints(
  endpoints: readonly TcpEndpoint[],
  log: FRLogger,
  password?: string,
): Promise<number | undefined> {
  for (const endpoint of endpoints) {
    const mask = await tryReadTaxSystemMaskFromEndpoint(endpoint, log, password);
    if (mask !== undefined) return mask;
  }
  return undefined;
}

/** The tax systems as the register itself tells them; never fails, an empty list at worst. */
export async function fetchRegisteredTaxationTypesFallback(
  api: ProxyApi,
  log: FRLogger,
  password?: string,
): Promise<FiscalTaxationType[]> {
  try {
    const { data } = await api.tcpProxyGet();
    const endpoints = listTcpProxyEndpoints(data?.endpoints ?? [], api.host);
    if (endpoints.length === 0) {
      log.warn('VikiDriver: не удалось получить адрес TCPProxy для чтения СНО');
      return [];
    }
    log.info(`VikiDriver: tcpproxy endpoints: ${JSON.stringify(endpoints)}`);
    const mask = await readTaxSystemMaskFromEndpoints(endpoints, log, password);
    if (mask === undefined) log.warn('VikiDriver: не удалось прочитать СНО ни по одному адресу TCPProxy');
    return parseTaxationTypesFromInfoKkt(mask);
  } catch (error) {
    log.warn(`VikiDriver: не удалось прочитать СНО через TCPProxy: ${(error as Error).message}`);
    return [];
  }
}

/** Completes a register's record that names no tax system. */
export async function enrichKktInfoWithTaxationTypesFallback<Info extends { taxationTypes: FiscalTaxationType[] }>(
  kktInfo: Info,
  api: ProxyApi,
  log: FRLogger,
  password?: string,
): Promise<Info> {
  if (kktInfo.taxationTypes.length > 0) return kktInfo;
  const taxationTypes = await fetchRegisteredTaxationTypesFallback(api, log, password);
  log.info(`VikiDriver: taxationTypes: ${JSON.stringify(taxationTypes)}`);
  return taxationTypes.length > 0 ? { ...kktInfo, taxationTypes } : kktInfo;
}
