/*
 * Plays a driver that takes its work as JSON: a task is put into a numbered parameter,
 * libfptr_process_json runs the handler of its type, and the answer replaces the task in the same
 * parameter. Settings have to be in place before libfptr_open, and tasks are refused until it
 * succeeds. Handlers act on the register or read its memory for their answers. Failures of these
 * calls come back as -1, with code and text left in one error state that the caller reads
 * separately.
 */
import { playLibrary, writeNumber, writeText } from './library.ts';
import { hang, type PlayedRegister, type Reason, Refusal, signOf } from './register.ts';

const CODES: Record<Reason, number> = {
  connection: 2,
  paper: 44,
  'shift closed': 73,
  'shift open': 83,
  unfinished: 12,
  unknown: 15,
};
const TASK = 65645;
const FN = '9999078900000010';
/**
 * Adds the offset without converting: '2026-03-05 10:00:00' becomes '2026-03-05T10:00:00+03:00'.
 */
const zoned = (moment: string) => `${moment.replace(' ', 'T')}+03:00`;

/**
 * One shape for tasks of every type, not checked after parsing; which fields are really there
 * depends on `type`.
 */
interface Task {
  type: string;
  operator?: { name: string };
  cashSum: number;
  fiscalDocumentNumber: number;
  params: { imc: string };
  clientInfo?: { name?: string; vatin?: string };
  items: {
    type: string;
    text?: string;
    name: string;
    quantity: number;
    price: number;
    amount: number;
    imcParams?: { imc: string; itemInfoCheckResult?: object; itemFractionalAmount?: string };
    industryInfo?: { industryAttribute: string }[];
  }[];
  payments: { type: string; sum: number }[];
  total: number;
}

/**
 * The code arrives in Base64. A check result counts by being there at all; its flags are not
 * looked at.
 */
const markLine = ({
  imc,
  itemInfoCheckResult,
  itemFractionalAmount = '',
}: NonNullable<Task['items'][0]['imcParams']>) =>
  `[М] ${atob(imc)}${itemInfoCheckResult ? ' проверен' : ''} ${itemFractionalAmount}`;

/** ATOL's `libfptr10` with one register: tasks in JSON, and one error state. */
export function playAtol10(register: PlayedRegister) {
  const parameters = new Map<number, string>();
  // Success does not clear it: after a failure it stays until libfptr_reset_error or the next
  // failure, so the return value tells whether a call worked.
  let error = { code: 0, text: '' };
  let isOpen = false;
  let codeInCheck = '';

  // To be called once the register has done its work, as the numbers are those of its latest
  // document.
  const fiscalParams = () => {
    const { documentNumber, shiftNumber, receiptNumber, lastReceipt } = register.memory;
    return {
      fiscalDocumentDateTime: zoned(lastReceipt?.at ?? '2026-03-05 10:00:00'),
      fiscalDocumentNumber: documentNumber,
      fiscalDocumentSign: signOf(documentNumber),
      fiscalReceiptNumber: receiptNumber,
      fnNumber: FN,
      registrationNumber: '0000000010000010',
      shiftNumber,
    };
  };
  const checkResult = { imcCheckFlag: true, imcCheckResult: true, imcEstimatedStatusCorrect: true };

  function receipt({ type, clientInfo, items, payments, total }: Task) {
    const direction = type === 'sell' ? 1 : -1;
    // Items of other types neither count towards the total nor get printed.
    const positions = items.filter((item) => item.type === 'position');
    const sum = positions.reduce((all, { amount }) => all + amount, 0);
    // Binary fractions may not add up exactly, so a thousandth is allowed; a difference of 0.01 is
    // still refused, before the register is touched.
    if (Math.abs(sum - total) > 0.001) throw new Refusal('unknown', 'Сумма позиций не равна итогу');
    // Cash is what cashless payments leave of the total, so change plays no part: in a sale for
    // 100 with 30 by card, 70 goes into the drawer even if more was handed over.
    const cashless = payments
      .filter((payment) => payment.type !== 'cash')
      .reduce((all, payment) => all + payment.sum, 0);
    register.receipt({
      title: type,
      lines: [
        ...positions.flatMap(({ name, quantity, price, imcParams, industryInfo }) => [
          `${name} ${quantity} x ${price}`,
          ...(imcParams ? [markLine(imcParams)] : []),
          ...(industryInfo ?? []).map(({ industryAttribute }) => industryAttribute),
        ]),
        ...(clientInfo ? [`Покупатель ${clientInfo.name} ${clientInfo.vatin}`] : []),
      ],
      total,
      cash: direction * (total - cashless),
    });
    return { fiscalParams: fiscalParams() };
  }

  const tasks: Record<string, (task: Task) => unknown> = {
    openShift({ operator }) {
      register.openShift(operator!.name);
      return { fiscalParams: fiscalParams() };
    },
    closeShift({ operator }) {
      register.closeShift(operator!.name);
      return { fiscalParams: fiscalParams() };
    },
    reportX: () => register.print('X-ОТЧЕТ'),
    reportOfdExchangeStatus: () => register.print('СОСТОЯНИЕ РАСЧЕТОВ'),
    cashIn: ({ cashSum }) => register.moveCash(cashSum),
    cashOut: ({ cashSum }) => register.moveCash(-cashSum),
    nonFiscal: ({ items }) => register.print(items.map(({ text }) => text).join('\n')),
    sell: receipt,
    sellReturn: receipt,
    buy: receipt,
    sellCorrection: receipt,
    getDeviceInfo: () => ({
      deviceInfo: { serial: '00106700000010', modelName: 'АТОЛ 30Ф', firmwareVersion: '5.8.30', ffdVersion: '1.2' },
    }),
    getRegistrationInfo: () => ({
      device: { registrationNumber: '0000000010000010', ffdVersion: '1.20', offlineMode: false },
      organization: { taxationTypes: ['osn', 'patent'] },
    }),
    getFnInfo: () => ({
      fnInfo: { serial: FN, validityDate: '2027-03-05T00:00:00+03:00', fnFfdVersion: '1.20', livePhase: 'fiscalMode' },
    }),
    getFnStatus: () => ({ fnStatus: { fiscalDocumentNumber: register.memory.documentNumber } }),
    // The last receipt is the one document known in detail. Any other number is answered as a
    // closed shift, without further fields.
    getFnDocument({ fiscalDocumentNumber }) {
      const { lastReceipt } = register.memory;
      if (lastReceipt?.document !== fiscalDocumentNumber) return { documentTLV: { fiscalDocumentType: 'closeShift' } };
      const { at, total, number, document } = lastReceipt;
      const fields = { '1012': zoned(at), '1020': total, '1042': number, '1077': signOf(document) };
      return { documentTLV: { fiscalDocumentType: 'receipt', ...fields } };
    },
    getShiftStatus() {
      const { isShiftOpen, shiftNumber } = register.memory;
      return { shiftStatus: { number: shiftNumber, state: isShiftOpen ? 'opened' : 'closed' } };
    },
    getDeviceStatus: () => ({
      deviceStatus: { currentDateTime: '2026-03-05T10:00:00+03:00', paperPresent: register.memory.hasPaper },
    }),
    ofdExchangeStatus: () => ({ status: { notSentCount: 0 } }),
    getCashDrawerStatus: () => ({ counters: { cashSum: register.memory.cash } }),
    // A check goes from here through the status to accepting or cancelling, which frees the place
    // for the next code.
    beginMarkingCodeValidation({ params }) {
      if (codeInCheck) throw new Refusal('unknown', 'Проверяется другой код');
      codeInCheck = params.imc;
    },
    getMarkingCodeValidationStatus() {
      if (!codeInCheck) throw new Refusal('unknown', 'Код не проверяется');
      return { ready: true, onlineValidation: { itemInfoCheckResult: checkResult } };
    },
    acceptMarkingCode() {
      if (!codeInCheck) throw new Refusal('unknown', 'Код не проверяется');
      codeInCheck = '';
      return { itemInfoCheckResult: checkResult };
    },
    // Cancelling with no check under way is no error, unlike accepting.
    cancelMarkingCodeValidation() {
      codeInCheck = '';
    },
    clearMarkingCodeValidationResult() {},
  };

  // The connection is checked before the work, so that refusal leaves the register untouched.
  // Errors that are no Refusal, such as malformed JSON in a task, become code 15.
  function attempt(work: () => void): number {
    try {
      if (!isOpen) throw new Refusal('connection', 'Соединение не установлено');
      work();
      return 0;
    } catch (failure) {
      const reason = failure instanceof Refusal ? failure.reason : 'unknown';
      error = { code: CODES[reason], text: String((failure as Error).message) };
      return -1;
    }
  }

  return playLibrary({
    libfptr_get_version_string: () => '10.10.8.0',
    libfptr_create(handle: unknown) {
      writeNumber(handle, 'int', 7);
      return 0;
    },
    libfptr_error_code: () => error.code,
    libfptr_error_description: (_: unknown, buffer: unknown, capacity: number) =>
      writeText(buffer, capacity, error.text),
    libfptr_reset_error() {
      error = { code: 0, text: '' };
    },
    libfptr_set_settings(_: unknown, settings: string) {
      parameters.set(0, settings);
      return 0;
    },
    libfptr_open() {
      const { ComFile, RemoteServerAddr } = JSON.parse(parameters.get(0)!);
      // Blocks the whole thread for good, before anything is marked open.
      if (ComFile?.startsWith('COM9')) hang();
      // A remote address and COM8 both play a device that cannot be reached.
      isOpen = !RemoteServerAddr && ComFile !== 'COM8';
      return attempt(() => {});
    },
    libfptr_close() {
      isOpen = false;
      return 0;
    },
    libfptr_set_param_str(_: unknown, id: number, value: string) {
      parameters.set(id, value);
    },
    libfptr_get_param_str: (_: unknown, id: number, buffer: unknown, capacity: number) =>
      writeText(buffer, capacity, parameters.get(id) ?? ''),
    libfptr_process_json: () =>
      attempt(() => {
        const task: Task = JSON.parse(parameters.get(TASK)!);
        const run = tasks[task.type];
        if (!run) throw new Refusal('unknown', `Неизвестное задание ${task.type}`);
        // Written only on success, so after a failure the parameter still holds the task. Without
        // a new task, a second run would parse the answer, find no known type and be refused.
        parameters.set(TASK, JSON.stringify(run(task) ?? {}));
      }),
    libfptr_continue_print: () => attempt(() => register.continuePrint()),
  });
}
