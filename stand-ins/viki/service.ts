import { setTimeout as pause } from 'node:timers/promises';
import { type Answer, startJsonServer } from '../json-server.ts';
import { Printer, type PrinterSettings, Refusal } from './printer.ts';
import { openTaxPort, type TaxPortMode } from './tax-port.ts';

/** What a test sets here or through POST /control; each fault holds for the next request of its path. */
interface VikiControl extends PrinterSettings {
  failNext?: { path: string; error: number; message?: string };
  /** "before": nothing is registered; "after": only the answer is lost; "meanwhile": it breaks while a receipt is printed. */
  dropNext?: { path: string; when: 'before' | 'meanwhile' | 'after' };
  /** How long a receipt takes to come out, in milliseconds; it does so whatever becomes of the connection. */
  printTime: number;
  /** Nobody outside knows whether the service answers while it prints, or keeps everybody waiting. */
  answersWhilePrinting: boolean;
  taxPortMode: TaxPortMode;
  /** How long each request takes, in milliseconds. */
  delay: number;
  /** All but the first are switched off. */
  printers: { plant_number: string; model: { latin: string; cyrilic: string } }[];
  /** The plant number of a printer that answers nothing for as long as it stands here. */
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
    printTime: 0,
    answersWhilePrinting: true,
    printers: [{ plant_number: VIKI_PLANT_NUMBER, model: MODEL }],
  };
  const printer = new Printer(control);
  const taxPort = await openTaxPort(control);
  /** Every request to the printer, with "+" at its start and "-" at its end. */
  const journal: string[] = [];

  async function answerPrinter(name: string, path: string, body: Body): Promise<Answer> {
    const { failNext, dropNext } = control;
    const drops = dropNext?.path === path ? dropNext.when : undefined;
    if (drops) control.dropNext = undefined;
    if (drops === 'before') return 'drop';
    if (failNext?.path === path) {
      control.failNext = undefined;
      return { body: { error: failNext.error, message: failNext.message } };
    }
    if (name === 'GET service/tcpProxy') return { body: { endpoints: [['127.0.0.1', taxPort.port]] } };
    try {
      const answer = ANSWERS[name]!(printer, body);
      return drops === 'after' ? 'drop' : { body: { error: 0, ...(answer as object) } };
    } catch (failure) {
      if (failure instanceof Refusal) return { body: { error: failure.code, message: failure.message } };
      throw failure;
    }
  }

  let printing: Promise<unknown> = Promise.resolve();
  /** A receipt comes out to its end; what else prints waits for it. */
  async function answerInTurn(name: string, path: string, body: Body): Promise<Answer> {
    if (path === 'values' && control.answersWhilePrinting) return answerPrinter(name, path, body);
    await printing;
    if (path !== 'documents/purchase') return answerPrinter(name, path, body);
    const isCut = control.dropNext?.path === path && control.dropNext.when === 'meanwhile';
    if (isCut) control.dropNext = undefined;
    const answer = pause(control.printTime).then(() => answerPrinter(name, path, body));
    printing = answer;
    return isCut ? 'drop' : answer;
  }

  const server = await startJsonServer(async ({ name: asked, body }): Promise<Answer> => {
    const [method, url = ''] = asked.split(' ');
    if (url === '/control') {
      Object.assign(control, body);
      return { body: { paper: printer.paper, acceptedCodes: printer.acceptedCodes, journal } };
    }
    if (url === '/devices/printers') {
      if (control.delay) await pause(control.delay);
      return { body: { printers: control.printers } };
    }
    const [, plantNumber, path = ''] = /^\/devices\/printers\/([^/]*)\/(.+)$/.exec(url) ?? [];
    const name = `${method} ${path}`;
    if (plantNumber && plantNumber === control.silent) {
      while (plantNumber === control.silent) await pause(50);
      return 'drop';
    }
    if (plantNumber !== VIKI_PLANT_NUMBER) return { body: { error: -2, message: `Printer ${plantNumber} not found` } };
    if (!ANSWERS[name] && name !== 'GET service/tcpProxy') return { status: 404 };
    journal.push(`+${path}`);
    if (control.delay) await pause(control.delay);
    const answer = await answerInTurn(name, path, body);
    journal.push(`-${path}`);
    return answer;
  }, listenOn);

  return {
    port: Number(new URL(server.url).port),
    printer,
    journal,
    control,
    async stop() {
      taxPort.close();
      await server.stop();
    },
  };
}
