import { randomInt, randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { createFaults } from '../faults.ts';
import { type Answer, type Call, startJsonServer } from '../json-server.ts';

/** Where the protocol has it. */
const PORT = 8080;
const UNAUTHORIZED: Answer = { status: 401, body: { statusCode: 401, errorText: 'Касса не авторизована' } };
const failed = (errorText: string): Answer => ({ body: { statusCode: 1, errorText } });

type Process = {
  processId: string;
  state: 'running' | 'approved' | 'declined' | 'unknown';
  /** In hundredths; negative for a return. */
  sum: number;
  transactionId: string;
  method: string;
};

/**
 * A terminal on an address of its own on this workstation, for its port is always the same. It knows the registers by
 * name and one valid pair of tokens.
 */
export async function startKaspi(
  certificate: { key: string; cert: string },
  ipAddress = `127.${randomInt(1, 255)}.${randomInt(1, 255)}.${randomInt(2, 255)}`,
) {
  const { faults, take, control } = createFaults({
    /** How many of the next payments and returns the bank declines. */
    decline: 0,
    /** How many of the next payments begin, and the answer with their number never arrives. */
    lose: 0,
    /** The same, and a web page arrives in its place. */
    garble: 0,
    /** How many of the next payments and returns the terminal refuses in its own words, with status 200. */
    refuse: 0,
    /** How many of the next processes end without the terminal knowing how, until it asks the bank. */
    forget: 0,
    /** Milliseconds that the customer takes. */
    wait: 0,
  });
  const names = new Set<string>();
  const processes = new Map<string, Process>();
  /** Those that it has in its own memory; the bank has them all. */
  const known = new Set<string>();
  const calls: string[] = [];
  let tokens = { accessToken: '', refreshToken: '' };

  function issue(): Answer {
    tokens = { accessToken: randomUUID(), refreshToken: randomUUID() };
    return { body: { data: tokens } };
  }

  async function play(process: Process, outcome: Process['state']) {
    for (const start = Date.now(); Date.now() < start + faults.wait; ) await delay(20);
    process.state = outcome;
  }

  function begin(sum: number, method: string): Answer {
    if (take('refuse')) return failed('Терминал занят');
    const process: Process = { processId: randomUUID(), state: 'running', sum, transactionId: randomUUID(), method };
    processes.set(process.processId, process);
    known.add(process.processId);
    const outcome = take('decline') ? 'declined' : take('forget') ? 'unknown' : 'approved';
    play(process, outcome).catch(console.error);
    if (take('garble')) return { headers: { 'Content-Type': 'text/html' }, body: '<html>' };
    return take('lose') ? 'drop' : { body: { data: { processId: process.processId, state: 'running' } } };
  }

  function tell({ sum, ...process }: Process): Answer {
    const receiptData = `KASPI\n${sum < 0 ? 'ВОЗВРАТ' : 'ОПЛАТА'} ${(Math.abs(sum) / 100).toFixed(2)}`;
    return { body: { data: process.state === 'approved' ? { ...process, receiptData } : process } };
  }

  function answer(operation: string, query: URLSearchParams): Answer {
    const sum = Math.round(Number(query.get('amount')) * 100);
    const processId = query.get('processId') ?? '';
    const process = known.has(processId) ? processes.get(processId) : undefined;
    switch (operation) {
      case 'deviceinfo':
        return { body: { data: { terminalId: '10101', posNum: '7', serialNum: 'KSP-0042' } } };
      case 'payment':
        return begin(sum, 'card');
      case 'refund': {
        const paid = [...processes.values()].find(({ transactionId }) => transactionId === query.get('transactionId'));
        return paid?.method === query.get('method') && paid.sum >= sum
          ? begin(-sum, paid.method)
          : failed('Нет оплаты');
      }
      case 'actualize':
        if (process?.state === 'unknown') process.state = 'approved';
        return process ? tell(process) : failed('Нет операции');
      case 'status':
        return process ? tell(process) : failed('Нет операции');
      default:
        return { status: 404 };
    }
  }

  function serve({ name, headers, body }: Call): Answer {
    if (name === 'POST /control') {
      Object.assign(faults, body);
      return { body: { faults, operations: [...processes.values()] } };
    }
    const { pathname, searchParams: query } = new URL(name.replace('GET ', ''), 'https://terminal');
    const operation = pathname.replace('/v2/', '');
    calls.push(operation);
    const register = query.get('name') ?? '';
    if (operation === 'register') {
      names.add(register);
      return issue();
    }
    if (operation === 'revoke') {
      return names.has(register) && query.get('refreshToken') === tokens.refreshToken ? issue() : UNAUTHORIZED;
    }
    return headers.accesstoken === tokens.accessToken ? answer(operation, query) : UNAUTHORIZED;
  }

  const server = await startJsonServer(serve, PORT, certificate, ipAddress);
  return {
    ...server,
    ipAddress,
    names,
    /** The operations in the order asked. */
    calls,
    control,
    /** From now on every register has to show its refresh token. */
    expire: () => void Object.assign(tokens, { accessToken: randomUUID() }),
    /** Knows no register's token any more. */
    forgetTokens: () => void Object.assign(tokens, { accessToken: randomUUID(), refreshToken: randomUUID() }),
    /** As its own restart does. */
    forgetProcesses: () => known.clear(),
    /** What the customers have paid in all, in hundredths. */
    charged: () =>
      [...processes.values()].reduce((sum, process) => sum + (process.state === 'approved' ? process.sum : 0), 0),
  };
}
