import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { ServicePath } from '#api/service-paths.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { startService } from '../stand-ins/service/service.ts';
import { BY_HAND, openPage, scan, signIn } from './cashier.ts';
import { startRegister } from './register.ts';

const patiently = { timeout: 20_000, interval: 50 };

it('finds one of 150 cashiers in the wrong keyboard layout; he signs the receipt', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cashiers-'));
  const service = await startService({ cashierCount: 150 });
  const register = await startRegister({
    settings: { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') },
  });
  const { page } = register;
  const { keyboard } = page;
  const at = (id: string) => page.getByTestId(id);
  await signIn(page);
  const wanted = service.shop.cashiers.rows().at(-1)!;

  await at('cashier-modal-open').click();
  // The hundredth row shows that the list has been filled before the search narrows it; otherwise
  // a short list could pass for a search result.
  await at('cashier-search-row').nth(99).waitFor();
  await keyboard.type(cyrillicToLatin(wanted.lastName.toLowerCase()), BY_HAND);
  // What stands there until the answer comes belongs to no text yet.
  await keyboard.press('Enter');
  // One row means that the answer to the search is there, so the second Enter can only pick the
  // wanted cashier.
  await vi.waitFor(async () => expect(await at('cashier-search-row').count()).toBe(1), patiently);
  await keyboard.press('Enter');
  await at('cashier-search-row').waitFor({ state: 'detached' });
  await at('cashier').getByText(wanted.lastName).waitFor();

  const { barcodes } = service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!;
  await scan(page, barcodes[0]!);
  await at('receipt-item').waitFor();
  await keyboard.press('Control+Enter');
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  await vi.waitFor(
    () => expect(service.documents.all(ServicePath.sale)).toMatchObject([{ body: { cashierId: wanted.id } }]),
    patiently,
  );

  // Whoever is at the till signs what another one has put aside, and hears what becomes of his own receipt.
  const putAside = async () => {
    await keyboard.press('F6');
    await page.getByRole('menuitem', { name: 'Отложить чек' }).click();
    await at('receipt-item').waitFor({ state: 'detached' });
  };
  await scan(page, barcodes[0]!);
  await at('receipt-item').waitFor();
  await putAside();
  const [other] = service.shop.cashiers.rows();
  await at('cashier-modal-open').click();
  await at('cashier-search-row').getByText(other!.lastName).first().click();
  await at('cashier').getByText(other!.lastName, { exact: false }).waitFor();
  // The notice of the first receipt has to go, or the wait for the same text further down would be
  // met by the old one.
  await page.getByText('Чек отложен').waitFor({ state: 'detached' });
  await scan(page, [barcodes[0]!, barcodes[0]!]);
  await at('receipt-item').waitFor();
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').waitFor();
  // Taking up the waiting receipt puts the open one aside, which is why the notice comes a second
  // time.
  await keyboard.press('Enter');
  await page.getByText('Чек отложен').waitFor();
  expect(await at('cashier').textContent()).toContain(other!.lastName);

  await openPage(page, 'Смена');
  await page.getByRole('button', { name: 'Внести' }).click();
  await keyboard.type('100', BY_HAND);
  await keyboard.press('Tab');
  await keyboard.type('Размен', BY_HAND);
  await keyboard.press('Control+Enter');
  await vi.waitFor(
    () => expect(service.documents.all(ServicePath.cashIn)).toMatchObject([{ body: { cashierId: other!.id } }]),
    patiently,
  );

  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
});
