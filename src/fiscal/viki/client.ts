/*
 * Builds, from a table of endpoints, the functions that talk to the Viki service over HTTP. Each
 * call goes through `send`, which maps network failures, parses the text, raises the error code in
 * the body and only then looks at the HTTP status. `createVikiApi` returns discovery alone, or
 * discovery with the requests to one printer once its plant number is known. Nothing is kept
 * between calls but the address and the request function.
 */
import { NativeLibraryError } from '../errors.ts';
import type {
  CheckCodeMarkAnswer,
  CheckCodeMarkBody,
  PurchaseAnswer,
  VikiFactName,
  VikiFacts,
  VikiPrinter,
} from './answers.ts';
import {
  assertVikiResponse,
  LIST_FR_DEVICES_TIMEOUT_MILLIS,
  mapVikiConnectionError,
  NOT_CONFIGURED_ERROR,
} from './errors.ts';

/** The request function of the process: Node's in the worker, the shell's in the page. */
export type SendRequest = (
  url: string,
  init: { method: string; headers?: Record<string, string>; body?: string; signal?: AbortSignal },
) => Promise<{ readonly ok: boolean; readonly status: number; text(): Promise<string> }>;

/**
 * `createVikiApi` refuses an empty address, an empty port and the number 0.
 */
export interface VikiAddress {
  address: string;
  port: string | number;
}

const JSON_TYPE = 'application/json';

/** Method, path and the type of the body. */
const REQUESTS = {
  values: ['POST', 'values', JSON_TYPE],
  purchase: ['POST', 'documents/purchase', JSON_TYPE],
  checkCodeMark: ['POST', 'documents/purchase/checkCodeMark', JSON_TYPE],
  adoptCodeMarkPUT: ['PUT', 'documents/purchase/adoptCodeMark'],
  adoptCodeMarkDEL: ['DELETE', 'documents/purchase/adoptCodeMark'],
  openShift: ['POST', 'documents/openShift', JSON_TYPE],
  closeShift: ['POST', 'documents/closeShift', JSON_TYPE],
  cashDrawerOperation: ['POST', 'documents/cashDrawerOperation', JSON_TYPE],
  xreportPrint: ['POST', 'reports/xReport', JSON_TYPE],
  xreportGet: ['GET', 'reports/xReport'],
  currentStatusReport: ['POST', 'reports/currentStatusReport', JSON_TYPE],
  printText: ['POST', 'printText', JSON_TYPE],
  getSettings: ['POST', 'getSettings', JSON_TYPE],
  tcpProxyGet: ['GET', 'service/tcpProxy'],
  correctionCheckFFD105: ['POST', 'documents/correction', JSON_TYPE],
  closeFs: ['POST', 'documents/closeFs', JSON_TYPE],
  registration: ['POST', 'documents/registration', JSON_TYPE],
  copyReport: ['POST', 'reports/copy', JSON_TYPE],
  printDocumentFromFs: ['POST', 'archive/printDocumentFromFs', JSON_TYPE],
  updateFirmware: ['POST', 'service/update/printer/install', 'application/octet-stream'],
  setSettings: ['POST', 'setSettings', JSON_TYPE],
  tcpProxyPost: ['POST', 'service/tcpProxy', JSON_TYPE],
} as const satisfies Record<string, [method: string, path: string, type?: string]>;

/**
 * Headers given here win over the content type of the table. Without a signal a printer request
 * gets no time limit from this client.
 */
export interface RequestOptions {
  signal?: AbortSignal;
  headers?: Record<string, string>;
}

type Answer<T = unknown> = Promise<{ data: T }>;
/**
 * The body may be left out: a request whose row in `REQUESTS` has a content type then sends `{}`.
 * A row without one sends no body, even when the caller passes it.
 */
type VikiRequest<Data = unknown, Body = object | undefined> = (body?: Body, options?: RequestOptions) => Answer<Data>;

/**
 * Requests with a typed answer. `VikiPrinterApi` gives the other rows of `REQUESTS` unknown data,
 * so a new row is callable without an entry here.
 */
interface KnownRequests {
  values: VikiRequest<VikiFacts, { values: readonly VikiFactName[] }>;
  purchase: VikiRequest<PurchaseAnswer>;
  checkCodeMark: VikiRequest<CheckCodeMarkAnswer, CheckCodeMarkBody>;
  tcpProxyGet: VikiRequest<{ endpoints?: unknown[] }>;
}

/** The requests to one printer. */
export type VikiPrinterApi = KnownRequests & {
  [Name in Exclude<keyof typeof REQUESTS, keyof KnownRequests>]: VikiRequest;
};

export interface VikiDiscoveryApi {
  /** The service's base address. */
  host: string;
  listFRDevices(): Answer<{ printers: VikiPrinter[] }>;
}

export const buildVikiBaseUrl = (address: string, port: string | number): string => `http://${address}:${port}`;

/**
 * The body is read within the guarded chain, so a connection that breaks halfway through the text
 * is mapped like one that never opened.
 */
async function send(request: SendRequest, url: string, init: Parameters<SendRequest>[1]): Promise<{ data: unknown }> {
  // Only what the network can spoil stands in here: the mapping takes a fault of our own for a lost connection.
  const { ok, status, text } = await request(url, init)
    .then(async (answer) => ({ ok: answer.ok, status: answer.status, text: await answer.text() }))
    .catch(mapVikiConnectionError);
  const data = parseAnswer(text, ok);
  // Comes before the status check because the body says more: a 500 with `{"error":8}` means no
  // paper, not just a failed request.
  assertVikiResponse(data);
  // The HTTP status serves as the error's code here, since the body named none.
  if (!ok) throw new NativeLibraryError(status, `Сервис VikiDriver ответил с кодом ${status}`);
  return { data };
}

/**
 * Undefined stands for an empty text, and for an unreadable one beside a status of failure; `send`
 * then reports the status. Unreadable text beside a good status throws its SyntaxError.
 */
function parseAnswer(text: string, ok: boolean): unknown {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch (error) {
    // Beside a status of failure the text is an error page.
    if (ok) throw error;
  }
}

const isPrinter = (listed: Partial<VikiPrinter> | null): listed is VikiPrinter =>
  typeof listed?.plant_number === 'string' && typeof listed.model?.cyrilic === 'string';

/** Something else may listen on that port, and answer in JSON as well. */
function readPrinters(data: unknown): { printers: VikiPrinter[] } {
  // An answer of null or nothing becomes an empty object, and so ends in the error below instead
  // of a TypeError.
  const { printers } = (data ?? {}) as { printers?: unknown };
  if (!Array.isArray(printers)) throw new Error('По этому адресу отвечает не VikiDriver');
  // A list with no usable entry left is an empty result, not a failure.
  return { printers: printers.filter(isPrinter) };
}

/** A client of the Viki service; the requests to a printer are there when its plant number is given. */
export function createVikiApi(
  config: VikiAddress,
  plantNumber: string,
  request: SendRequest,
): VikiDiscoveryApi & VikiPrinterApi;
export function createVikiApi(config: VikiAddress, plantNumber: undefined, request: SendRequest): VikiDiscoveryApi;
export function createVikiApi({ address, port }: VikiAddress, plantNumber: string | undefined, request: SendRequest) {
  // Thrown at once by the call itself, not as a rejected promise.
  if (!address || !port) throw NOT_CONFIGURED_ERROR;
  const host = buildVikiBaseUrl(address, port);
  const discovery = {
    host,
    async listFRDevices() {
      // Made anew for each search, because its time runs from its creation.
      const signal = AbortSignal.timeout(LIST_FR_DEVICES_TIMEOUT_MILLIS);
      const { data } = await send(request, `${host}/devices/printers`, { method: 'GET', signal });
      return { data: readPrinters(data) };
    },
  };
  if (plantNumber === undefined) return discovery;

  // The number has to stay one segment of the path: "1/2" becomes "1%2F2".
  const printer = `${host}/devices/printers/${encodeURIComponent(plantNumber)}`;
  // Each row becomes a function of the same name. In a row without a content type both the header
  // and the body come out empty.
  const requests = Object.entries(REQUESTS).map(([name, [method, path, type]]) => [
    name,
    (body?: object, { headers, signal }: RequestOptions = {}) =>
      send(request, `${printer}/${path}`, {
        method,
        headers: { ...(type && { 'Content-Type': type }), ...headers },
        body: type && JSON.stringify(body ?? {}),
        signal,
      }),
  ]);
  return { ...discovery, ...Object.fromEntries(requests) };
}
