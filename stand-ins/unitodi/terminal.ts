import { randomInt, randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { createFaults } from '../faults.ts';
import { type Answer, type Call, startJsonServer } from '../json-server.ts';

const PATH = 'POST /api/1/ecr/transaction';
const WIDTH = 32;
const DECLINED = { responseCode: '1', responseDescription: 'Операция отклонена' };

/** Sums are in kopecks. */
export type TerminalPayment = {
  referenceNumber: string;
  trxId: string;
  sum: number;
  returned: number;
  /** Since the last reconciliation; only such a payment can be reversed. */
  isInBatch: boolean;
};

type PbfRequest = Record<string, string> & { operation: string; uid: string };

const toKopecks = (amount: string) => Math.round(Number(amount) * 100);
const toRubles = (sum: number) => (sum / 100).toFixed(2);
const row = (left: string, right: string) => left.padEnd(WIDTH - right.length) + right;
const centred = (text: string) => ' '.repeat(Math.floor((WIDTH - text.length) / 2)) + text;

/** The terminal's service with the terminal and the bank behind it. */
export async function startTerminal({ port = 0 } = {}) {
  const { faults, take, control } = createFaults({
    /** How many of the next requests find the terminal busy. */
    busy: 0,
    /** How many of the next payments and returns the bank declines. */
    decline: 0,
    /** How many of the next payments come back without a reference number. */
    unnumbered: 0,
    /** How many of the next payments and returns are done, and their answer never arrives. */
    lose: 0,
    /** How many of the next requests for money break off before anything is done. */
    cut: 0,
    /** How many of the next requests for a slip or a report get no answer. */
    mute: 0,
    /** Milliseconds that the customer takes for his card; with 0 one who still looks for it has found it. */
    wait: 0,
    /** With 1 the terminal shows its last slip also while it waits for a card; else it is busy then for everybody. */
    open: 0,
    /** With 1 the slips don't tell when they were made: nobody but the cashier can say whose they are. */
    undated: 0,
    /** Milliseconds that its clock is behind ours. */
    behind: 0,
  });
  const payments = new Map<string, TerminalPayment>();
  const requests: PbfRequest[] = [];
  /** What has moved since the last reconciliation, also back for payments of before. */
  let batch: number[] = [];
  let lastSlip: string | undefined;
  let isAwaitingCard = false;

  function printSlip(title: string, sum: number, referenceNumber: string) {
    lastSlip = [
      centred('ПРИМЕР БАНКА'),
      centred('Садовая улица, 1'),
      ...(faults.undated ? [] : [new Date(Date.now() - faults.behind).toLocaleString('ru')]),
      centred(title),
      row('Сумма (руб):', toRubles(sum)),
      row('Карта:', '**** 4242'),
      row('RRN:', referenceNumber),
      centred('ОДОБРЕНО'),
    ].join('\n');
    return lastSlip;
  }

  const approve = (title: string, sum: number, referenceNumber: string, trxId: string) => ({
    responseCode: '0',
    responseDescription: 'ОДОБРЕНО',
    receiptData: printSlip(title, sum, referenceNumber),
    authorizationCode: String(randomInt(100_000, 1_000_000)),
    referenceNumber,
    trxId,
    paymentMethod: 'card',
  });

  function charge({ amount = '' }: PbfRequest) {
    const sum = toKopecks(amount);
    const referenceNumber = String(randomInt(100_000_000_000, 1_000_000_000_000));
    const trxId = randomUUID();
    payments.set(referenceNumber, { referenceNumber, trxId, sum, returned: 0, isInBatch: true });
    batch.push(sum);
    const answer = approve('ОПЛАТА', sum, referenceNumber, trxId);
    return take('unnumbered') ? { ...answer, referenceNumber: undefined } : answer;
  }

  function giveBack({ operation, amount = '', referenceNumber = '', trxId }: PbfRequest) {
    const payment = payments.get(referenceNumber);
    const isReversal = operation === 'customerreversal';
    if (!payment || (isReversal && (!payment.isInBatch || payment.trxId !== trxId))) {
      return { responseCode: '1', responseDescription: 'Операция не найдена' };
    }
    const sum = toKopecks(amount);
    if (payment.returned + sum > payment.sum) return { ...DECLINED, responseDescription: 'Сумма больше остатка' };
    payment.returned += sum;
    batch.push(-sum);
    const number = String(randomInt(100_000_000_000, 1_000_000_000_000));
    return approve(isReversal ? 'ОТМЕНА' : 'ВОЗВРАТ', sum, number, randomUUID());
  }

  /** In the terminal's own menu, to whichever card is held to it. */
  function giveBackInMenu(sum: number) {
    batch.push(-sum);
    printSlip('ВОЗВРАТ', sum, String(randomInt(100_000_000_000, 1_000_000_000_000)));
  }

  function report(title: string) {
    const total = (sums: number[]) => toRubles(sums.reduce((all, sum) => all + sum, 0));
    return [
      centred(title),
      row('Операций:', String(batch.length)),
      row('Оплаты:', total(batch.filter((sum) => sum > 0))),
      row('Возвраты:', total(batch.filter((sum) => sum < 0))),
      row('Итого (руб):', total(batch)),
    ].join('\n');
  }

  async function answer(request: PbfRequest): Promise<object | 'drop'> {
    const { operation, reportType } = request;
    if (operation === 'terminalinfo') return {};
    if (take(operation === 'print' ? 'mute' : 'cut')) return 'drop';
    const isOpen = operation === 'print' && faults.open;
    if ((isAwaitingCard && !isOpen) || take('busy'))
      return { responseCode: 'TB', responseDescription: 'Терминал занят' };
    if (operation === 'print') {
      const receiptData = reportType ? report(reportType === 'audit' ? 'ПОЛНЫЙ ОТЧЁТ' : 'КРАТКИЙ ОТЧЁТ') : lastSlip;
      return { responseCode: receiptData ? '0' : '1', responseDescription: '', receiptData };
    }
    if (operation === 'closebatch') {
      const receiptData = report('СВЕРКА ИТОГОВ');
      for (const payment of payments.values()) payment.isInBatch = false;
      batch = [];
      return { responseCode: '0', responseDescription: 'ОДОБРЕНО', receiptData };
    }
    isAwaitingCard = true;
    for (const start = Date.now(); Date.now() < start + faults.wait; ) await delay(20);
    isAwaitingCard = false;
    if (take('decline')) return DECLINED;
    const result = operation === 'sale' ? charge(request) : giveBack(request);
    return take('lose') ? 'drop' : result;
  }

  async function serve({ name, headers, body }: Call): Promise<Answer> {
    if (name === 'POST /control') Object.assign(faults, body);
    if (name.endsWith(' /control')) return { body: state() };
    if (name !== PATH || headers['content-type'] !== 'application/json') return { status: 404 };
    const { request } = body as { request: PbfRequest };
    requests.push(request);
    const response = await answer(request);
    return response === 'drop' ? 'drop' : { body: { response: { ...response, uid: request.uid } } };
  }

  const state = () => ({ ...faults, payments: [...payments.values()] });
  const server = await startJsonServer(serve, port);
  return {
    ...server,
    connection: { ipAddress: '127.0.0.1', port: new URL(server.url).port },
    payments,
    requests,
    giveBackInMenu,
    control,
    /** What the customers have paid in all, in kopecks. */
    charged: () => [...payments.values()].reduce((sum, payment) => sum + payment.sum - payment.returned, 0),
  };
}
