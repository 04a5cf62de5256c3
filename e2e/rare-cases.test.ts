import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/service-paths.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import type { Globals } from '../src/page/globals.ts';
import { startEposModule } from '../stand-ins/epos/module.ts';
import { MarkedCodes } from '../stand-ins/marking/marked-codes.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { startTrueApi } from '../stand-ins/marking/true-api.ts';
import { startService } from '../stand-ins/service/service.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { BY_HAND, chooseInMenu, openPage, scan, signIn, walkTo } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

declare const fr: Globals['fr'];

const folder = mkdtempSync(join(tmpdir(), 'rare-cases-'));
const paperFile = join(folder, 'paper.txt');
const codes = new MarkedCodes();
let service: Awaited<ReturnType<typeof startService>>;
let marking: Awaited<ReturnType<typeof startTrueApi>>;
let register: Register;
let page: Page;

const [cigarettes, shoes] = MARKED_SAMPLES as [(typeof MARKED_SAMPLES)[0], (typeof MARKED_SAMPLES)[0]];
const CARTON = '4600000009018';
const goodNamed = (name: string) => service.shop.goods.rows().find((good) => good.name.startsWith(name)) as ServiceGood;
const butter = 'Масло сливочное';

async function start(country: Partial<RetailSettings> = {}) {
  register = await startRegister({
    folder,
    settings: { apiHostname: service.host, testRegisterPaper: paperFile, markingHostListUrl: marking.url, ...country },
  });
  page = register.page;
  await page.setViewportSize({ width: 1366, height: 768 });
}

beforeAll(async () => {
  service = await startService({ markedCodes: codes });
  marking = await startTrueApi(codes);
  goodNamed(cigarettes.name).packs = [
    { id: crypto.randomUUID(), name: 'блок 10 пачек', quantity: 10, barcode: CARTON },
  ];
  goodNamed('Батон').taxSystem = TaxSystem.PresumptiveTaxSystem;
  goodNamed(shoes.name).taxSystem = TaxSystem.PatentBased;
  await start();
  await signIn(page);
}, 60_000);
afterAll(async () => {
  await register.stop();
  await Promise.all([service, marking].map(({ stop }) => stop()));
  rmSync(folder, { recursive: true });
});

const patiently = { timeout: 20_000, interval: 50 };
const at = (id: string) => page.getByTestId(id);
const see = (text: string) => page.getByText(text).first().waitFor();
const shows = (id: string, text: string) =>
  vi.waitFor(async () => expect((await at(id).textContent())!.replaceAll('\u00a0', ' ')).toContain(text), patiently);
const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const type = (text: string) => page.keyboard.type(text, BY_HAND);
const documents = (path: string) => service.documents.all(path).map(({ body }) => body);
const paper = () => readFileSync(paperFile, 'utf8');

async function payCash() {
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();
}

it('sells a carton of cigarettes that was nearly taken back', async () => {
  const carton = `01${CARTON.padStart(14, '0')}21GOOD1238005129000\u001d93dGVz`;
  await scan(page, carton);
  await see('Код проверен');
  await shows('receipt-total', '1 290,00');
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await shows('receipt-total', '1 290,00');
  await chooseInMenu(page, 'Снова продавать');
  await see('К оплате');
  await shows('receipt-total', '1 290,00');

  // A return has no code to check, and the sale after it has none yet.
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await see('Сигареты «Полёт», пачка: код маркировки не отсканирован. Уберите товар из чека.');
  await press('Escape', 'ArrowRight', 'Enter');
  await page.getByRole('dialog', { name: 'Изменить позицию' }).waitFor();
  await press('Delete');
  await see('Чек пуст');
  await scan(page, carton);
  await payCash();
  await vi.waitFor(() => expect(documents(ServicePath.sale)).toHaveLength(1), patiently);
  expect(documents(ServicePath.sale)).toMatchObject([
    { positions: [{ quantity: 10, price: 12_900, marks: [carton] }] },
  ]);
});

it('sells an order without the row that this register may not sell', async () => {
  const { orders } = service.shop;
  const [order] = orders.rows().filter(({ name }) => name === '00002');
  const positions = [butter, 'Батон'].map((name) => {
    const { id, vat } = goodNamed(name);
    return { goodId: id, quantity: 1, price: 10_000, vat };
  });
  orders.change(order!.id, { positions, sum: 20_000 });
  await openPage(page, 'Заказы');
  await at('order-row').nth(4).waitFor();
  await type('00002');
  await vi.waitFor(async () => expect(await at('order-row').count()).toBe(1), patiently);
  await press('Enter');
  await at('order-dialog').waitFor();
  await press('Enter');
  await at('receipt-item').first().waitFor();
  await see('Не попало в чек: Батон');
  await shows('receipt-total', '100,00');
  await payCash();
});

it('spends points over two tax systems while a code is being checked', async () => {
  await page.evaluate(() =>
    fr.calls.send('loadFrSettingsFile', { settingsFile: { failNext: { operation: 'checkMark', delay: 4000 } } }),
  );
  await scan(page, [goodNamed(butter).barcodes[0]!, codeOf(shoes, 'GOOD1')]);
  await see('Код проверяется');
  await press('F3');
  await type('Дмитриева');
  await press('Enter');
  await at('buyer').getByText('Дмитриева').waitFor();
  await press('F7', 'ArrowDown');
  await at('bonus-edit-btn').waitFor();
  await press('Tab', 'Enter');
  await type('500');
  await press('Enter');
  await see('-500 баллов');
  await press('Enter');
  await page.getByText('-500 баллов').waitFor({ state: 'detached' });
  await shows('receipt-total', '5 169,00');
  await payCash();
  await vi.waitFor(() => expect(documents(ServicePath.sale)).toHaveLength(3), patiently);
  // One receipt for each of them, together what was paid.
  expect(documents(ServicePath.sale)[2]).toMatchObject({
    cash: 516_900,
    bonus: { spent: 500 },
    fiscal: [{ taxSystem: TaxSystem.GeneralTaxSystem }, { taxSystem: TaxSystem.PatentBased }],
  });
  expect(
    paper()
      .match(/(?<=^НАЛИЧНЫМИ +=).+/gm)!
      .slice(-2),
  ).toEqual(['163.21', '5005.79']);
});

it('moves to Uzbekistan with a restart, and speaks its language', async () => {
  await openPage(page, 'Настройки');
  await walkTo(page.getByRole('tab', { name: 'Язык' }), 'ArrowDown');
  await press('Enter');
  await walkTo(page.getByRole('radio', { name: 'RU' }));
  await press('ArrowRight');
  await walkTo(at('select-language-confirm'));
  // The register may be gone before the key has come up.
  await press('Enter').catch(() => {});
  await register.ended;

  const module = await startEposModule();
  await start({ country: 'uz', ...module.settings });
  await see('Aloqada');
  const buckwheat = goodNamed('Гречка');
  service.shop.goods.change(buckwheat.id, {
    salePrices: { [PRICE_TYPE]: 1_250_000 },
    vat: 12,
    countryFieldsUz: { classCode: '01905001001000000', packageCode: '1501319', ownerType: 0 },
  });
  await press('Control+F5');
  await see('12 500,00');
  await scan(page, buckwheat.barcodes[0]!);
  await payCash();
  expect(module.receipts).toMatchObject([{ method: 'sale', params: { items: [{ vatPercent: 12 }] } }]);
  await register.stop();
  await module.stop();

  // Its shift at home is still open.
  await start();
  await see('Aloqada');
  await scan(page, goodNamed(butter).barcodes[0]!);
  await payCash();
  expect(paper().match(/ОТКРЫТИЕ СМЕНЫ/g)).toHaveLength(1);
});
