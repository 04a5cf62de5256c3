import { type Answer, type Call, startJsonServer } from '../json-server.ts';

const PATH = 'POST /uzpos';
const TERMINAL = 'UZ210100000042';
const VERSION = '4.2.1';
const RECEIPTS = ['sale', 'saleEPS', 'refund', 'refundEPS'];

/** Sums are in tiyin. */
type Item = {
  price: number;
  discount: number;
  other: number;
  vat: number;
  vatPercent: number;
  amount: number;
  classCode?: string;
  name: string;
  label: string;
};
type ReceiptRequest = {
  method: string;
  payType?: number;
  qrToken?: string;
  extraInfo?: { cardType?: number };
  params: { receivedCash: number; receivedCard: number; receivedEps?: number; items: Item[]; paycheckNumber?: string };
  refundInfo?: Record<(typeof DOCUMENT)[number], string>;
};
const DOCUMENT = ['terminalId', 'receiptSeq', 'fiscalSign', 'dateTime'] as const;

type EposReceipt = ReceiptRequest & {
  /** What its items cost in all. */
  sum: number;
  returned: number;
  info: { terminalId: string; receiptSeq: string | number; fiscalSign: string; dateTime: string };
};

export type EposControl = {
  /** What it expects of the register. */
  token?: string;
  /** How many of the next calls are done, and their answer never arrives. */
  lose?: number;
  /** How many of the next receipts are registered, and the answer never arrives. */
  loseReceipt?: number;
  /** How many of the next calls are done, and the register waits for their answer for ever. */
  hang?: number;
  /** How many of the next calls break off before anything is done. */
  cut?: number;
  /** How many of the next receipts are registered, and the answer names no document. */
  unnumbered?: number;
  /** Refuses the next call in these words. */
  message?: string;
  /** Answers the next call with this status, as a module that has broken down. */
  status?: number;
};

const payable = (items: readonly Item[]) =>
  items.reduce((sum, { price, discount, other }) => sum + price - discount - other, 0);

const stamp = () => new Date().toLocaleString('sv').replace(/\D/g, '');

/** What the sample settings hold. */
export const TOKEN = 'SAMPLE0EPOS0TOKEN0042';

/** The fiscal module of Uzbekistan with its report and the payment applications behind it. */
export function createEposModule() {
  const control: Required<EposControl> = {
    token: TOKEN,
    lose: 0,
    loseReceipt: 0,
    hang: 0,
    cut: 0,
    unnumbered: 0,
    message: '',
    status: 0,
  };
  let report: 'closed' | 'empty' | 'open' = 'closed';
  /** The closed reports, each with what it took in and gave back. */
  const reports: number[] = [];
  const receipts: EposReceipt[] = [];
  const requests: ReceiptRequest[] = [];
  const usedTokens = new Set<string>();

  const take = (fault: 'lose' | 'loseReceipt' | 'hang' | 'cut' | 'unnumbered') =>
    control[fault] > 0 && control[fault]--;

  function refuseReceipt({ method, payType, qrToken = '', params, refundInfo }: ReceiptRequest): string | undefined {
    if (report === 'closed') return 'ERROR_ZREPORT_IS_NOT_OPEN';
    const { items, receivedCard, receivedCash, receivedEps = 0 } = params;
    if (items.length === 0) return 'Чек пуст';
    // No goods have a code of this group.
    const unclassified = items.find(({ classCode }) => !classCode || classCode.startsWith('099'));
    if (unclassified) return `Товар/товары в чеке имеют неправильный ИКПУ: ${unclassified.classCode ?? '-'}`;
    if (items.some(({ price, discount, other }) => discount < 0 || other < 0 || price - discount - other < -0.01)) {
      return 'Скидка больше цены';
    }
    const isByApp = method.endsWith('EPS');
    if (isByApp !== (payType !== undefined)) return 'Неизвестная платёжная система';
    const sum = Math.round(payable(items));
    if (Math.round(receivedCard + receivedCash + receivedEps) < sum) return 'Получено меньше суммы чека';
    if (isByApp && Math.round(receivedEps) !== sum) return 'Сумма оплаты не равна сумме чека';
    if (method === 'saleEPS' && !/^\w{6,}$/.test(qrToken)) return 'Временный код неверный';
    if (method === 'saleEPS' && usedTokens.has(qrToken)) return 'Срок действия QR-кода истек, попробуйте еще раз';
    if (!refundInfo) return undefined;
    const sale = receipts.find(({ info }) => DOCUMENT.every((name) => info[name] === refundInfo[name]));
    if (!sale) return 'Введённого вами фискального признака нет в базе данных';
    if (sale.returned + sum > sale.sum) return 'Сумма возврата больше суммы чека';
    sale.returned += sum;
    return undefined;
  }

  function register(request: ReceiptRequest) {
    const message = refuseReceipt(request);
    if (message) return { error: true, message };
    report = 'open';
    if (request.qrToken) usedTokens.add(request.qrToken);
    // Nobody outside knows whether this is a text; a refund names it as it came.
    const receiptSeq = receipts.length % 2 ? receipts.length + 1 : String(receipts.length + 1);
    const fiscalSign = String(100_000_000_000 + receipts.length * 7919);
    const info = { terminalId: TERMINAL, receiptSeq, fiscalSign, dateTime: stamp() };
    receipts.push({ ...request, sum: Math.round(payable(request.params.items)), returned: 0, info });
    return take('unnumbered') ? { error: false } : { error: false, info };
  }

  const turnover = () =>
    receipts.reduce((sum, { method, sum: own }) => sum + (method.startsWith('refund') ? -own : own), 0) -
    reports.reduce((sum, own) => sum + own, 0);

  function answer(request: ReceiptRequest): object {
    const { method } = request;
    if (RECEIPTS.includes(method)) return register(request);
    if (method === 'getVersion') return { error: false, message: VERSION };
    if (method === 'getStatus' || method === 'checkStatus') return { error: false };
    if (method === 'openZreport') {
      if (report !== 'closed') return { error: true, message: 'ERROR_ZREPORT_IS_ALREADY_OPEN' };
      report = 'empty';
      return { error: false };
    }
    if (method !== 'closeZreport') return { error: true, message: `Неизвестный метод ${method}` };
    if (report === 'closed') return { error: true, message: 'ERROR_ZREPORT_IS_NOT_OPEN' };
    if (report === 'empty') return { error: true, message: 'ERROR_CURRENT_ZREPORT_IS_EMPTY' };
    reports.push(turnover());
    report = 'closed';
    return { error: false };
  }

  function serve({ name, body }: Call): Answer {
    if (name === 'POST /control') Object.assign(control, body);
    if (name.endsWith(' /control')) return { body: { ...control, report, reports, receipts } };
    if (name !== PATH) return { status: 404 };
    const { token: given, ...request } = body as ReceiptRequest & { token?: string };
    requests.push(request);
    if (take('cut')) return 'drop';
    const { status, message } = control;
    control.status = 0;
    control.message = '';
    if (status) return { status, body: { error: true, message: 'Произошла системная ошибка' } };
    if (message) return { body: { error: true, message } };
    if (given !== control.token) return { body: { error: true, message: 'Неверный формат токена' } };
    const result = answer(request);
    const isReceipt = RECEIPTS.includes(request.method);
    if (take('hang')) return 'silence';
    return take('lose') || (isReceipt && take('loseReceipt')) ? 'drop' : { body: result };
  }

  return {
    serve,
    receipts,
    requests,
    reports,
    isOpen: () => report !== 'closed',
    control: (change: EposControl) => void Object.assign(control, change),
  };
}

/** The module on this workstation. */
export async function startEposModule({ port = 0 } = {}) {
  const module = createEposModule();
  const server = await startJsonServer(module.serve, port);
  return {
    ...server,
    ...module,
    /** What the settings of a register say of it. */
    settings: { urlEPOS: new URL(server.url).host, tokenEPOS: TOKEN },
  };
}
