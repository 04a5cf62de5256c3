import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Printer, type PrinterSettings, Refusal } from './printer.ts';
import { openTaxPort, type TaxPortMode } from './tax-port.ts';

/** What a test sets here or through POST /control; each fault holds for the next request of its path. */
export interface VikiControl extends PrinterSettings {
  failNext?: { path: string; error: number; message?: string };
  /** "before": nothing is registered; "after": only the answer is lost. */
  dropNext?: { path: string; when: 'before' | 'after' };
  taxPortMode: TaxPortMode;
  /** How long each request takes, in milliseconds. */
  delay: number;
  /** All but the first are switched off. */
  printers: { plant_number: string; model: { latin: string; cyrilic: string } }[];
  /** The plant number of a printer that never answers. */
  silent?: string;
}

export const VIKI_PLANT_NUMBER = '0491000042';
const MODEL = { latin: 'VikiPrint_80', cyrilic: 'Вики Принт 80' };

type Body = Parameters<Printer['purchase']>[0] &
  Parameters<Printer['cash']>[0] & { values: string[]; code_mark: string; text: string };

const ANSWERS: Record<string, (printer: Printer, body: Body) => unknown> = {
  'POST values': (printer, { values }) => printer.values(values),
  'POST documents/openShift': (printer) => printer.openShift(),
  'POST documents/closeShift': (printer) => printer.closeShift(),
  'POST documents/purchase': (printer, body) => printer.purchase(body),
  'POST documents/purchase/checkCodeMark': (printer, body) => printer.checkCodeMark(body),
  'PUT documents/purchase/adoptCodeMark': (printer) => printer.acceptCode(),
  'DELETE documents/purchase/adoptCodeMark': (printer) => printer.dropCodes(),
  'POST documents/cashDrawerOperation': (printer, body) => printer.cash(body),
  'POST reports/xReport': (printer) => printer.report('X-ОТЧЕТ'),
  'POST reports/currentStatusReport': (printer) => printer.report('СОСТОЯНИЕ РАСЧЕТОВ'),
  'POST printText': (printer, { text }) => printer.text(text),
};

async function readJson(request: IncomingMessage): Promise<unknown> {
  let text = '';
  for await (const chunk of request) text += chunk;
  return text ? JSON.parse(text) : {};
}

/** The maker's driver service with one printer that remembers what it did. */
export async function startVikiService(listenOn = 0) {
  const control: VikiControl = {
    hasPaper: true,
    taxationMask: 1,
    tellsTaxation: true,
    lastReceiptTells: 'document',
    tellsFiscalData: true,
    markStatuses: {},
    taxPortMode: 'whole',
    delay: 0,
    printers: [{ plant_number: VIKI_PLANT_NUMBER, model: MODEL }],
  };
  const printer = new Printer(control);
  const taxPort = await openTaxPort(control);
  /** Every request to the printer, with "+" at its start and "-" at its end. */
  const journal: string[] = [];

  async function answerPrinter(name: string, path: string, body: Body, drop: () => void): Promise<unknown> {
    const { failNext, dropNext } = control;
    const drops = dropNext?.path === path ? dropNext.when : undefined;
    if (drops) control.dropNext = undefined;
    if (drops === 'before') return drop();
    if (failNext?.path === path) {
      control.failNext = undefined;
      return { error: failNext.error, message: failNext.message };
    }
    if (name === 'GET service/tcpProxy') return { endpoints: [['127.0.0.1', taxPort.port]] };
    const answer = ANSWERS[name]!(printer, body);
    return drops === 'after' ? drop() : { error: 0, ...(answer as object) };
  }

  const server = createServer(async (request, response) => {
    const send = (answer: unknown, status = 200) => {
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(answer));
    };
    try {
      const body = await readJson(request);
      if (request.url === '/control') {
        Object.assign(control, body);
        return send({ paper: printer.paper, acceptedCodes: printer.acceptedCodes, journal });
      }
      const work = () => new Promise((resolve) => setTimeout(resolve, control.delay));
      if (request.url === '/devices/printers') {
        if (control.delay) await work();
        return send({ printers: control.printers });
      }
      const [, plantNumber, path = ''] = /^\/devices\/printers\/([^/]*)\/(.+)$/.exec(request.url ?? '') ?? [];
      const name = `${request.method} ${path}`;
      if (plantNumber && plantNumber === control.silent) return;
      if (plantNumber !== VIKI_PLANT_NUMBER) return send({ error: -2, message: `Printer ${plantNumber} not found` });
      if (!ANSWERS[name] && name !== 'GET service/tcpProxy') return send({}, 404);
      journal.push(`+${path}`);
      if (control.delay) await work();
      const answer = await answerPrinter(name, path, body as Body, () => request.socket.destroy());
      journal.push(`-${path}`);
      if (!request.socket.destroyed) send(answer);
    } catch (error) {
      if (error instanceof Refusal) send({ error: error.code, message: error.message });
      else send({ message: String(error) }, 500);
    }
  });
  server.listen(listenOn, '127.0.0.1');
  await once(server, 'listening');

  return {
    port: (server.address() as AddressInfo).port,
    printer,
    journal,
    control,
    async stop() {
      taxPort.close();
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}
