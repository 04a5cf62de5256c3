/*
 * Plays a library whose calls mostly return their error code directly and take texts as pointers
 * to bytes. A document is begun by libOpenDocument, gathers lines and sums, and is finished by
 * libSendCommand, which acts by the document's type. A marked item goes through
 * libMarkCodeValidation, libConfirmMarkCode, libAddMarkCode, libSetExtraRequisiteEx and
 * libAddPositionLarge in this order, each leaving state for the next. Sums and waiting lines live
 * in this process, while the lines of the begun document are in the register's memory.
 */
import koffi from 'koffi';
import { playLibrary, readBytes, writeNumber } from './library.ts';
import { type PlayedRegister, type Reason, Refusal, signOf } from './register.ts';

/**
 * Returned by the call itself. Three reasons share 1, so the caller has to tell them apart by the
 * status flags.
 */
const CODES: Record<Reason, number> = {
  connection: 1009,
  paper: 8,
  'shift closed': 1,
  'shift open': 1,
  unfinished: 1,
  unknown: 3,
};
const NOTHING = new Uint8Array(512);
const FS = '\x1c';

/**
 * One byte for each character, in a buffer of fixed size where dataLength marks the used part;
 * more than 512 characters would throw.
 */
const answerOf = (text: string) => {
  const data = new Uint8Array(512);
  const bytes = Array.from(text, (character) => character.charCodeAt(0));
  data.set(bytes);
  return { errCode: 0, dataLength: bytes.length, data };
};
/**
 * Day, month, two digits of the year, then the time: '2026-03-05 10:00:00' becomes '050326100000'.
 */
const timeOf = (moment: string) => {
  const [, year, month, day, ...time] = /^\d\d(\d\d)-(\d\d)-(\d\d) (\d\d):(\d\d):(\d\d)$/.exec(moment)!;
  return [day, month, year, ...time].join('');
};

/** The Pirit library with one register. Texts are bytes of the code page 866. */
export function playPirit(register: PlayedRegister) {
  let isOpen = false;
  let type = 0;
  let receipt = { total: 0, cash: 0 };
  let requisites: string[] = [];
  let inCheck: [code: string, quantity: string] | undefined;
  /** The codes that were taken over from their checks, with what is sold of each. It forgets them with the connection. */
  const checked = new Map<string, string>();
  // Set by libAddMarkCode, read by libSetExtraRequisiteEx and cleared by libAddPositionLarge, so
  // it belongs to one position.
  let added = '';

  const command =
    (work: (...args: never[]) => void) =>
    (...args: never[]): number => {
      try {
        if (!isOpen) throw new Refusal('connection');
        work(...args);
        return 0;
      } catch (failure) {
        return CODES[failure instanceof Refusal ? failure.reason : 'unknown'];
      }
    };
  // The register remembers an open document across processes, so one left by an earlier run is
  // refused here until libCancelDocument drops it.
  const begin = (documentType: number) => {
    if (register.memory.open) throw new Refusal('unfinished');
    type = documentType;
    receipt = { total: 0, cash: 0 };
    register.change({ open: [] });
  };

  const info: Record<number, () => string | number> = {
    1: () => '0491000077',
    2: () => '665.5.17',
    4: () => '0000000077000077',
    7: () => register.memory.cash.toFixed(2),
    9: () => register.memory.shiftNumber,
    15: () => 'PIRIT 2F',
    17: () => '050326100000',
    21: () => 1,
    30: () => '9999078900000077',
    31: () => '050327000000',
    32: () => '1.20',
    33: () => register.memory.documentNumber,
    34: () => 0,
    35: () => register.memory.lastReceipt?.number ?? 0,
    36: () => register.memory.lastReceipt?.document ?? 0,
    37: () => signOf(register.memory.lastReceipt?.document ?? 0),
    38: () => timeOf(register.memory.lastReceipt?.at ?? '2026-03-05 10:00:00'),
    39: () => (register.memory.lastReceipt?.total ?? 0).toFixed(2),
  };

  return playLibrary({
    // Stays outside the wrapper, which would refuse it while the port is not open yet.
    openPort(name: unknown) {
      isOpen = readBytes(name) !== 'COM8';
      return isOpen ? 0 : 2001;
    },
    closePort() {
      isOpen = false;
      return 0;
    },
    commandStart: command(() => {}),
    getStatusFlags: command((fatal: unknown, current: unknown, document: unknown) => {
      const { isShiftOpen, open } = register.memory;
      writeNumber(fatal, 'int', 0);
      writeNumber(current, 'int', isShiftOpen ? 4 : 0);
      // Told by the register itself: whoever has begun the document may be gone.
      writeNumber(document, 'int', open ? 1 : 0);
    }),
    getKKTInfo: command((request: number, buffer: unknown) => {
      const bytes = [...new TextEncoder().encode(String(info[request]!())), 0];
      koffi.encode(buffer as never, 'uint8_t', bytes, bytes.length);
    }),
    libOpenShift: command((cashier: unknown) => register.openShift(readBytes(cashier))),
    libPrintXReport: command(() => register.print('X-ОТЧЕТ')),
    libPrintZReport: command((cashier: unknown) => register.closeShift(readBytes(cashier))),
    libCurrentStatusReport: command(() => register.print('СОСТОЯНИЕ РАСЧЕТОВ')),
    libOpenDocument: command((documentType: number) => begin(documentType)),
    libOpenDocumentEx: command((documentType: number) => begin(documentType)),
    libCancelDocument: command(() => register.change({ open: undefined })),
    libPrintString: command((text: unknown) => register.add(readBytes(text))),
    libCashInOut: command((_: unknown, sum: number) => {
      // Just noted; the drawer changes when libSendCommand ends the document.
      receipt.cash = sum;
    }),
    libSetExtraRequisiteEx: command((...fields: unknown[]) => {
      // The first field is the code, the next two are skipped, and those of the rest that are not
      // empty make the second line.
      const [code, , , ...rest] = fields.map(readBytes);
      requisites = [`[М] ${code}${added}`, rest.filter(Boolean).join(' ')];
    }),
    libAddPositionLarge: command((name: unknown, _barcode: unknown, quantity: number, price: number) => {
      register.add(`${readBytes(name)} ${quantity} x ${price}`, ...requisites);
      requisites = [];
      added = '';
      receipt.total += Math.round(price * quantity * 100) / 100;
    }),
    libAddPaymentD: command((way: number, sum: number) => {
      if (way === 0) receipt.cash += sum;
    }),
    libSendCommand: command((code: number, count: number, ...fields: unknown[]) => {
      if (code !== 0x31 || count !== 10) throw new Refusal('unknown');
      // Type 1 prints its lines as plain text, 4 puts the cash in, 5 takes it out; anything else
      // is a receipt, a sale for type 2 and a return otherwise.
      if (type === 1) register.print((register.memory.open ?? []).join('\n'));
      else if (type === 4 || type === 5) register.moveCash(type === 4 ? receipt.cash : -receipt.cash);
      else {
        const [, address, , , , , , , buyer, inn] = fields.map(readBytes);
        const lastLines = buyer ? [`Покупатель ${buyer} ${inn} ${address}`] : [];
        register.closeReceipt(type === 2, receipt, ...lastLines);
      }
      // Reached only when the step above went through: without paper, say, the document stays open
      // and `begin` refuses the next one.
      register.change({ open: undefined });
    }),
    libDoCheckCorrectionEx: command((_cashier: unknown, cash: number, cashless: number) =>
      register.receipt({ title: 'КОРРЕКЦИЯ', lines: [], total: cash + cashless, cash }),
    ),
    // Answers with a structure and not a bare code. The pair waits for libConfirmMarkCode, and a
    // second check before that replaces it.
    libMarkCodeValidation(code: unknown, quantity: unknown) {
      inCheck = [readBytes(code), readBytes(quantity)];
      return answerOf(['!5000', '3', '0', '\x03A7'].join(FS));
    },
    libConfirmMarkCode: command((mode: number) => {
      // Mode 0 forgets the codes taken over so far, other modes add the checked one; both end the
      // check.
      if (mode === 0) checked.clear();
      else if (inCheck) checked.set(...inCheck);
      inCheck = undefined;
    }),
    libAddMarkCode: command((code: unknown, _state: number, _unit: number, verdict: number) => {
      // A code passes if it was confirmed earlier, even with an empty quantity, and comes with
      // verdict 3.
      const quantity = checked.get(readBytes(code));
      if (quantity === undefined || verdict !== 3) throw new Refusal('unknown');
      added = ` проверен ${quantity}`;
    }),
    libGetExErrorInfo: () => ({ errCode: 0, dataLength: 0, data: NOTHING }),
  });
}
