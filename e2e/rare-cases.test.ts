/*
 * Takes a sale through changes that seldom meet: a carton nearly returned, an order with a row
 * left out, points spent during a check, and a move to another country and back. Each test
 * prepares the played service or register, works at the page, and compares the screen, the paper
 * or the stored sale. All share one shop; `page` is replaced at each new start, so later steps
 * must use the new one.
 */
import { afterAll, expect, it } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { startEposModule } from '../stand-ins/epos/module.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import {
  chooseBuyer,
  chooseInMenu,
  openPage,
  payCash,
  scan,
  sellOrder,
  signIn,
  spendPoints,
  walkTo,
} from './cashier.ts';
import { FOREVER, failNext } from './register.ts';
import { openShop } from './shop.ts';

const [cigarettes, shoes] = MARKED_SAMPLES as [(typeof MARKED_SAMPLES)[0], (typeof MARKED_SAMPLES)[0]];
const butter = 'Масло сливочное';

const shop = await openShop();
afterAll(shop.close);
const { service, at, good, paper, press, see, shows } = shop;
// Both are set before the page is started. The first is why the order below loses a row, the
// second why the shoes get a receipt of their own.
good('Батон').taxSystem = TaxSystem.PresumptiveTaxSystem;
good(shoes.name).taxSystem = TaxSystem.PatentBased;
let page = await shop.start();
await signIn(page);

it('sells a carton of cigarettes that was nearly taken back', async () => {
  const carton = `010${cigarettes.sold?.carton}21GOOD1238005129000\u001d93dGVz`;
  await scan(page, carton);
  await see('Код проверен');
  // A carton counts as ten packs: 10 × 129,00 = 1 290,00. The total must stay the same through the
  // return and back.
  await shows('receipt-total', '1 290,00');
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByRole('button', { name: 'Вернуть эти товары' }).click();
  await see('К возврату');
  await shows('receipt-total', '1 290,00');
  await chooseInMenu(page, 'Снова продавать');
  await see('К оплате');
  await shows('receipt-total', '1 290,00');

  // The carton that lies there keeps its code, whatever the receipt becomes.
  await payCash(page);
  await shop.newest(ServicePath.sale, { positions: [{ quantity: 10, price: 12_900, marks: [carton] }] });
});

it('sells an order without the row that this register may not sell', async () => {
  const { orders } = service.shop;
  const [order] = orders.rows().filter(({ name }) => name === '00002');
  const positions = [butter, 'Батон'].map((name) => {
    const { id, vat } = good(name);
    return { goodId: id, quantity: 1, price: 10_000, vat };
  });
  // Sums are in hundredths: two rows of 10 000 make 20 000, and with one left out the receipt
  // comes to 100,00.
  orders.change(order!.id, { positions, sum: 20_000 });
  await sellOrder(page, '00002');
  await at('receipt-item').first().waitFor();
  await see('Не попало в чек: Батон');
  await shows('receipt-total', '100,00');
  await payCash(page);
});

it('spends points over two tax systems while a code is being checked', async () => {
  // The register holds back its answer to the check, so the points are spent while the code is
  // still open.
  await failNext(page, { operation: 'checkMark', delay: FOREVER });
  await scan(page, [good(butter).barcodes[0]!, codeOf(shoes, 'GOOD1')]);
  await see('Код проверяется');
  await chooseBuyer(page, 'Дмитриева');
  await spendPoints(page, 500);
  await at('bonus-view').getByText('-500 баллов').waitFor();
  await press('Enter');
  await at('bonus-view').waitFor({ state: 'detached' });
  await shows('receipt-total', '5 169,00');
  // Without a fault this sets no new one, but being told something ends the register's wait, and
  // the sale can be paid.
  await failNext(page);
  await payCash(page);
  // One receipt for each of them, together what was paid.
  await shop.newest(ServicePath.sale, {
    cash: 516_900,
    bonus: { spent: 500 },
    fiscal: [{ taxSystem: TaxSystem.GeneralTaxSystem }, { taxSystem: TaxSystem.PatentBased }],
  });
  // The points are spread by price: of 500, the butter at 179,00 takes 15.79 and the shoes at 5
  // 490,00 take 484.21. That leaves 163.21 and 5005.79, together 5 169,00. The last two matches
  // are taken because the paper also holds earlier cash sales.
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
  // Confirming the language ends the process, and the next start has to wait until it is gone.
  await shop.register.ended;

  const module = await startEposModule();
  page = await shop.start({ country: 'uz', ...module.settings });
  await see('Aloqada');
  const buckwheat = good('Гречка');
  service.shop.goods.change(buckwheat.id, {
    salePrices: { [PRICE_TYPE]: 1_250_000 },
    vat: 12,
    countryFieldsUz: { classCode: '01905001001000000', packageCode: '1501319', ownerType: 0 },
  });
  // The first load may still be under way, and takes no second one.
  for (const price = page.getByText('12 500,00').first(); !(await price.isVisible()); ) {
    // Asked again each second until the new price shows: 1 250 000 hundredths, or 12 500,00.
    await press('Control+F5');
    await page.waitForTimeout(1000);
  }
  await scan(page, buckwheat.barcodes[0]!);
  await payCash(page);
  expect(module.receipts).toMatchObject([{ method: 'sale', params: { items: [{ vatPercent: 12 }] } }]);
  await shop.register.stop();
  await module.stop();

  // Its shift at home is still open.
  page = await shop.start({});
  await see('Aloqada');
  await scan(page, good(butter).barcodes[0]!);
  await payCash(page);
  // The sale after the return home must go into the shift that was opened before the move, so the
  // paper has a single opening.
  expect(paper().match(/ОТКРЫТИЕ СМЕНЫ/g)).toHaveLength(1);
});
