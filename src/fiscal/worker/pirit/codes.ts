import type { ReceiptDocument } from '../register/document.ts';

// What a Pirit register and its library understand, as far as it is known without one: a real one corrects it here.

/** The records of the library, their fields in order. */
export const PIRIT_STRUCTURES = {
  MData: { errCode: 'int', dataLength: 'int', data: 'uint8_t [512]' },
  MPiritDateStruct: { year: 'int', month: 'int', day: 'int' },
} as const;

/** Functions beside those of the documents. */
export const OWN_FUNCTIONS = {
  openPort: ['int', 'uint8_t *', 'int'],
  closePort: ['int'],
  commandStart: ['int'],
  libOpenShift: ['int', 'uint8_t *'],
  libCancelDocument: ['int'],
  libCashInOut: ['int', 'uint8_t *', 'double'],
} as const;

/** The cashier's words for what the library has none for. */
export const DATA_REFUSED = 3;
export const ERROR_TEXTS: Readonly<Record<number, string>> = {
  1: 'ККТ не может выполнить команду в своём нынешнем состоянии.',
  2: 'ККТ не знает такой команды.',
  [DATA_REFUSED]: 'ККТ не приняла данные команды.',
  11: 'Время компьютера не совпадает со временем ККТ. Сверьте часы.',
  12: 'Время компьютера раньше времени последней операции ККТ. Сверьте часы.',
  14: 'Сумма оплаты меньше суммы чека.',
  71: 'Фискальный накопитель не принял дату или время. Сверьте часы.',
  84: 'В ККТ нет места для документов. Проверьте связь с ОФД.',
  98: 'Ошибка обмена с фискальным накопителем.',
};

/** How the library names the ways to a register; the speed counts on a serial line alone. */
export const PORTS = {
  serial: (port: string, speed: string) => ({ name: port, speed: Number(speed) }),
  usb: () => ({ name: 'USB', speed: 0 }),
  tcp: (address: string, port: number) => ({ name: `${address}:${port}`, speed: 0 }),
} as const;

export const DOCUMENT_TYPES = {
  service: 1,
  sale: 2,
  return: 3,
  cashIn: 4,
  cashOut: 5,
  expense: 6,
} as const satisfies Record<ReceiptDocument['type'], number> & Record<string, number>;

/** A correction names its kind by these bits. */
export const CORRECTION_FLAGS = { isReturn: 1, isByOrder: 2 } as const;

export const PAYMENT_TYPES = { cash: 0, nonCash: 1, prepaid: 13 } as const;

/** Bits of the current flags. */
export const FLAGS = { isShiftOpened: 2, isShiftTooLong: 3 } as const;

/** What `getKKTInfo` is asked for. */
export const INFO = {
  sn: 1,
  firmwareVersion: 2,
  registrationNumber: 4,
  cashInDrawer: 7,
  shiftNumber: 9,
  model: 15,
  /** Day, month, year, hour, minute and second, two digits each. */
  moment: 17,
  taxationMask: 21,
  fnNumber: 30,
  fnValidity: 31,
  formatVersion: 32,
  newestDocument: 33,
  unsentDocuments: 34,
  lastReceiptNumber: 35,
  lastReceiptDocument: 36,
  lastReceiptSign: 37,
  lastReceiptMoment: 38,
  lastReceiptSum: 39,
} as const;

/** What becomes of goods with a marking code: a piece is sold or returned, or a part of one. */
export const ITEM_STATES = { sale: { piece: 1, part: 2 }, return: { piece: 3, part: 4 } } as const;

/** The first field of a code's check holds these bits: it was checked, and all is well. */
export const CHECK_BITS = { isChecked: 0, isGood: 1 } as const;

/** Takes a checked code over into the next receipt, or drops it. */
export const CONFIRMATION = { accept: 1, drop: 0 } as const;
