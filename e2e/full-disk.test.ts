/*
 * Lets the disk run full between the opening of a payment and the press on cash, then makes room
 * and pays the same receipt. The file named by `full` is the switch, so one running register goes
 * through both states without a restart.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { scan, signIn } from './cashier.ts';
import { withDisk } from './play-machine.ts';
import { newFolder } from './register.ts';
import { openShop } from './shop.ts';

/**
 * This makes no more than a path: if the file existed already, the register would start on a full
 * disk.
 */
const full = join(newFolder(), 'full');
const shop = await openShop({ env: withDisk(full) });
afterAll(shop.close);
const { at, see, good } = shop;

it('says that the disk is full before money is taken, and sells once there is room', async () => {
  const page = await shop.start();
  await signIn(page);
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await at('receipt-item').waitFor();
  await page.keyboard.press('Control+Enter');
  await at('pay-cash').waitFor();
  writeFileSync(full, '');
  await at('pay-cash').click();
  await see(/нет места/);
  expect(shop.documents(ServicePath.sale)).toEqual([]);
  rmSync(full);
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await see('Чек не оплачен');
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  await vi.waitFor(() => expect(shop.documents(ServicePath.sale)).toHaveLength(1));
});
