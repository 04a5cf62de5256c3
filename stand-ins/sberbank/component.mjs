// The pinpad component as its process answers: a JSON line for each call. `Fail` names a function and the code it ends with next.
import { createInterface } from 'node:readline';

const [PAY, RETURN, CONFIRM, CANCEL, LAST] = [4000, 4002, 6001, 6004, 7001];
const failures = new Map();
const params = new Map();
let cheque = '';
let count = 0;
/** The last payment that stands. */
let confirmed;
/** In hundredths; unconfirmed money is nobody's. */
const money = { confirmed: 0, pending: 0 };

function run(func) {
  if (failures.has(func)) {
    const code = failures.get(func);
    failures.delete(func);
    return code;
  }
  const amount = Number(params.get('Amount') ?? 0);
  const tell = (title) => {
    cheque = `${title}\n${(amount / 100).toFixed(2)}`;
  };
  if (func === PAY) {
    money.pending = amount;
    count += 1;
    for (const [name, value] of [
      ['RRN', `10000000${count}`],
      ['AuthCode', '4242'],
      ['ClientCard', '**** 4242'],
    ]) {
      params.set(name, value);
    }
    tell('ОПЛАТА');
  } else if (func === CONFIRM) {
    const rrn = params.get('RRN');
    if (rrn && rrn === confirmed) return 0;
    if (!rrn || money.pending !== amount) return 4000;
    confirmed = rrn;
    money.confirmed += amount;
    money.pending = 0;
  } else if (func === CANCEL) {
    if (money.pending) money.pending = 0;
    else money.confirmed -= amount;
    tell('ОТМЕНА');
  } else if (func === RETURN) {
    money.confirmed -= amount;
    tell('ВОЗВРАТ');
  } else if (func !== LAST) tell(`ОТЧЕТ ${func}`);
  params.set('Cheque', cheque);
  return 0;
}

const METHODS = {
  Clear: () => params.clear(),
  SetParam: (name, value) => void params.set(name, value),
  GetParam: (name) => params.get(name) ?? '',
  Run: run,
  Fail: (func, code) => void failures.set(func, code),
  Money: () => JSON.stringify(money),
};

for await (const line of createInterface({ input: process.stdin })) {
  const { kind, name, args } = JSON.parse(line);
  const value = kind === 'Create' ? null : (METHODS[name](...args) ?? null);
  console.log(JSON.stringify({ value }));
}
