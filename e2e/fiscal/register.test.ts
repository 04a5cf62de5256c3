/*
 * Sells through the page of a running register, kills it and checks that a second start in the
 * same folder still knows the receipt. The second start replaces register, so connect and afterAll
 * work on the one that runs now.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import type { Globals } from '../../src/page/globals.ts';
import { untilWhole } from '../cashier.ts';
import { type Register, startRegister } from '../register.ts';
import { saleOf } from './sale.ts';

declare const fr: Globals['fr'];

const folder = mkdtempSync(join(tmpdir(), 'register-'));
const paper = join(folder, 'paper.txt');
let register: Register;
afterAll(async () => {
  await register.stop();
  rmSync(folder, { recursive: true });
});

async function connect() {
  await untilWhole(register.page);
  // The function runs inside the page, where fr is a global; values of this module reach it only
  // as arguments.
  return register.page.evaluate(async () => {
    await fr.calls.makeFRprovider('test', []);
    await fr.calls.send('connectAsync', { address: '', port: '', config: {} });
    return fr.calls.send('memstate');
  });
}

it('the page sells on the register; after a power cut the register still knows', async () => {
  register = await startRegister({ folder, settings: { testRegisterPaper: paper } });
  expect(await connect()).toMatchObject({ documentNumber: 0 });
  const { lastdoc } = await register.page.evaluate((rec) => fr.calls.receipt(rec), saleOf());
  await register.kill();

  register = await startRegister({ folder });
  // No shift was open before the sale, so its opening took number 1 and the receipt number 2.
  expect(await connect()).toMatchObject({ documentNumber: 2, lastReceipt: lastdoc });
  expect(readFileSync(paper, 'utf8')).toContain('Молоко');
});
