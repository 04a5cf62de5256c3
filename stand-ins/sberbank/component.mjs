// The pinpad component as its process answers: a JSON line for each call. `Fail` names a function and what it ends with
// next: a code, or "crash" once its work is done. `forgets`: payments that are not confirmed go back when it starts anew.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createInterface } from 'node:readline';

const [PAY, RETURN, CONFIRM, SUSPEND, CANCEL, LAST] = [4000, 4002, 6001, 6003, 6004, 7001];
const [, , path, forgets] = process.argv;
const params = new Map();
/** What terminal and bank know: it outlives the component. Sums are in hundredths. */
const book =
  path && existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : { payments: [], cheque: '', faults: {} };
const isOpen = ({ state }) => state === 'charged' || state === 'suspended';
if (forgets) {
  for (const payment of book.payments.filter(isOpen)) {
    payment.state = 'returned';
    book.cheque = `ОТМЕНА\n${(payment.amount / 100).toFixed(2)}`;
  }
}
const keep = () => path && writeFileSync(path, JSON.stringify(book));
keep();

function run(func) {
  const fault = book.faults[func];
  delete book.faults[func];
  if (typeof fault === 'number') return fault;
  const code = play(func, Number(params.get('Amount') ?? 0), params.get('RRN'));
  params.set('Cheque', book.cheque);
  keep();
  if (fault === 'crash') process.exit(1);
  return code;
}

function play(func, amount, rrn) {
  const { payments } = book;
  const tell = (title) => {
    book.cheque = `${title}\n${(amount / 100).toFixed(2)}`;
  };
  if (func === PAY) {
    const number = `10000000${payments.length + 1}`;
    payments.push({ rrn: number, amount, state: 'charged' });
    params.set('RRN', number).set('AuthCode', '4242').set('ClientCard', '**** 4242');
    tell('ОПЛАТА');
  } else if (func === CONFIRM) {
    const payment = payments.find((one) => one.rrn === rrn && one.amount === amount && one.state !== 'returned');
    if (!payment) return 4000;
    payment.state = 'confirmed';
  } else if (func === SUSPEND) {
    const payment = payments.at(-1);
    if (!payment || !isOpen(payment)) return 4000;
    payment.state = 'suspended';
  } else if (func === CANCEL || func === RETURN) {
    // Without a number it is the last one, whoever has paid it.
    const payment = rrn ? payments.find((one) => one.rrn === rrn) : payments.at(-1);
    if (!payment || payment.amount !== amount || payment.state === 'returned') return 4000;
    payment.state = 'returned';
    tell(func === CANCEL ? 'ОТМЕНА' : 'ВОЗВРАТ');
  } else if (func !== LAST) tell(`ОТЧЕТ ${func}`);
  return 0;
}

const METHODS = {
  Clear: () => params.clear(),
  SetParam: (name, value) => void params.set(name, value),
  GetParam: (name) => params.get(name) ?? '',
  Run: run,
  Fail(func, fault) {
    book.faults[func] = fault;
  },
  Money: () => JSON.stringify(book.payments.map(({ state }) => state)),
};

for await (const line of createInterface({ input: process.stdin })) {
  const { kind, name, args } = JSON.parse(line);
  const value = kind === 'Create' ? null : (METHODS[name](...args) ?? null);
  console.log(JSON.stringify({ value }));
}
