/*
 * Drives the validation queue without a page, between a played marking service and a test
 * register. `scan` hands codes to the queue, gathers what its callback reports and returns the
 * latest result of each code along with every state in order. The first test also prints a receipt
 * and looks for the checks on the paper. Codes, queue and `isDemand` are shared, so what one test
 * leaves in them reaches the next.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createChestnyZnak } from '#marking/marks-check/chestny-znak.ts';
import { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import type { MarkResultCallback } from '#receipt/host.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { MarkedCodes } from '../../stand-ins/marking/marked-codes.ts';
import { startTrueApi } from '../../stand-ins/marking/true-api.ts';
import { calls, host } from '../fiscal/line.ts';
import { cashier, saleOf } from '../fiscal/sale.ts';

const { send } = calls;
const codes = new MarkedCodes();
let trueApi: Awaited<ReturnType<typeof startTrueApi>>;
let queue: ValidationQueue;
/**
 * The queue reads this through a closure at each call and `scan` passes its opposite as
 * `isRefund`, so it has to be set before the scan it is meant for.
 */
let isDemand = true;

beforeAll(async () => {
  trueApi = await startTrueApi(codes);
  await calls.makeFRprovider('testFFD_1_2', []);
  await send('connectAsync', { address: '127.0.0.1', port: 1, config: {} });
  const organisation = { payerVat: true, kktToken: trueApi.control.token };
  const ac = {
    localSettings: { fr: { fnNumber: '9999078900000001' } },
    remoteSettings: { isMarkingEnabled: true, storeInfo: { storeName: '', organisation } },
  } as unknown as ApplicationContext;
  const chestnyZnak = createChestnyZnak({
    fetch,
    offlineClient: { post: async () => {} },
    getApplicationContext: () => ac,
    getHostListAddress: () => trueApi.url,
    getPiotSdkId: () => '',
  });
  chestnyZnak.configurePioTClient();
  queue = new ValidationQueue({
    ...createRegisterCheck(send, () => cashier).collaborators,
    ensureShift: () => send('ensureShift', { cashier }),
    getMarksChecker: chestnyZnak.getPioTClient,
    checkSendMarksToChestnyZnak: () => isDemand,
    config: { getCheckMinPriceTypes: () => ['NCP', 'OTP'] },
    settings: { customValidationStatus: null },
    getProductByMark: () => null,
    analytics: { send: async () => {} },
  });
});
afterAll(async () => {
  await queue.clean();
  await host.terminateWorker();
  await trueApi.stop();
});

/** Scans the codes into a new receipt and waits until payment may open. */
async function scan(...scanned: string[]) {
  await queue.clean();
  // Keyed by code, so a later report replaces the earlier one, while `states` keeps them all in
  // the order they came.
  const marks = new Map<string, { value: string; status: string; chzCheckResult: ChzValidationData }>();
  const states: string[] = [];
  const sendResult: MarkResultCallback = (value, status, chzCheckResult) => {
    marks.set(value, { value, status, chzCheckResult });
    states.push(`${status} ${chzCheckResult.status}`);
  };
  const entries = scanned.map((mark) => ({ mark, quantity: new Decimal(1), checkCHZ: true }));
  await queue.addMarks({ marks: entries, sendResult, isRefund: !isDemand });
  // INITIAL begins with IN, so this waits until no code is left in it. An empty list would pass at
  // once: the wait counts on `addMarks` having reported the codes by the time it settles.
  await vi.waitFor(
    () => expect([...marks.values()].map(({ status }) => status)).not.toContainEqual(expect.stringMatching(/^IN/)),
    { timeout: 20_000 },
  );
  return { marks: [...marks.values()], states };
}

/**
 * A1 occurs once in it, so `replace` gives another code that differs in those two characters
 * alone.
 */
const shoes = `01046000000000172100000000000A1\u001D91EE06\u001D92${'k'.repeat(44)}`;

it('shoes are checked in the marking system and in the register, printed with the check, and sold once', async () => {
  const { marks, states } = await scan(shoes, shoes.replace('A1', 'A2'));
  // The first word is the queue's own status, the second that of the marking system. Both codes
  // are reported before either is answered, and the marking system's OK comes while the whole
  // check is still open.
  expect(states.slice(0, 4)).toEqual(['INITIAL INITIAL', 'INITIAL INITIAL', 'INITIAL OK', 'INITIAL OK']);
  expect(states.at(-1)).toBe('SUCCESS OK');

  const sale = saleOf();
  const printed = marks.map(({ value, chzCheckResult: { data } }) => ({ value, chzCheckResult: { data } }));
  const positions = sale.positions.map((row) => ({ ...row, marks: { markType: 'SHOES' as const, marks: printed } }));
  await send('ensureShift', { cashier });
  await calls.receipt({ ...sale, positions });
  const paper = (await send('sendLogs', {})).at(-1);
  // The request id that the marking system gave for a code has to come out on the paper, which
  // ties the printed row to that very check.
  for (const { chzCheckResult } of marks) expect(paper).toContain(`UUID=${chzCheckResult.data?.reqId}&Time=`);

  codes.setSold([shoes], true);
  const again = await scan(shoes);
  expect(again.marks[0]?.chzCheckResult).toMatchObject({ status: 'INVALID', description: 'Код выведен из оборота' });

  // The code that was just INVALID for a sale passes as a return, where the marking system is not
  // asked. The flag is put back below, or the next test would scan its codes as returns too.
  isDemand = false;
  const returned = await scan(shoes);
  expect(returned.marks[0]).toMatchObject({ status: 'SUCCESS', chzCheckResult: { status: 'NOT_CHECKING' } });
  isDemand = true;
});

it('a register that fails in the middle of a check lets the codes behind it pass', async () => {
  // The fault strikes one check, and both codes go in together, so the second shows whether the
  // queue goes on after it.
  await send('loadFrSettingsFile', { settingsFile: { failNext: { operation: 'checkMark', error: 'DeviceNotFound' } } });
  const { marks } = await scan(shoes.replace('A1', 'B1'), shoes.replace('A1', 'B2'));
  expect(marks.map(({ status }) => status)).toEqual(['SUCCESS', 'SUCCESS']);
});
