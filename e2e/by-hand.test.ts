import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { codeOf, MARKED_SAMPLES, type MarkedSample } from '../stand-ins/marking/sample-goods.ts';
import { PlayedRegister } from '../stand-ins/native/register.ts';
import { BY_HAND, editNewest, openPage, scan, signIn } from './cashier.ts';
import { newFolder, playRegisters } from './register.ts';
import { openShop } from './shop.ts';

const [cigarettes, shoes, , cheese, blueCheese, cigarillos] = MARKED_SAMPLES as unknown as MarkedSample[] &
  Record<0 | 1 | 3 | 4 | 5, MarkedSample>;

const memory = join(newFolder(), 'memory');
const printer = new PlayedRegister(`${memory}-PiritLib.json`);
const shop = await openShop({
  hasScales: true,
  settings: { testRegisterPaper: undefined },
  env: playRegisters(memory),
});
afterAll(shop.close);
const { service, see } = shop;
const total = (sum: string) => page.getByTestId('receipt-total').getByText(sum, { exact: true }).waitFor();
const weight = (expected: string) =>
  vi.waitFor(async () => expect(await page.getByTestId('input-for-weight').inputValue()).toBe(expected));
const windowGone = () => page.getByRole('dialog').waitFor({ state: 'detached' });

const page = await shop.start();
await signIn(page);
await openPage(page, 'Настройки');
await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
await page.getByRole('button', { name: 'Пирит', exact: true }).click();
await page.getByLabel('Как подключена').selectOption('tcp');
await page.getByLabel('Адрес', { exact: true }).fill('10.0.0.7');
await page.getByLabel('Порт').fill('5555');
await page.keyboard.press('Enter');
await windowGone();
await openPage(page, 'Продажа');

/** Answers the printed receipt. */
async function sell(): Promise<string> {
  const before = printer.memory.paper.length;
  await page.keyboard.press('Control+Enter');
  await see('Получено');
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  return printer.memory.paper.slice(before).join('\n');
}

it('sells cheese by its code and the weight on the scales, which the cashier may correct', async () => {
  await scan(page, codeOf(cheese, 'GOOD1'));
  // The next pack comes when this one has been weighed.
  await weight('0,353');
  await scan(page, codeOf(cheese, 'GOOD2'));
  await see(/GOOD2/);
  await weight('0,353');
  await page.keyboard.press('Enter');
  await total('670,70');

  await page.keyboard.press('F2');
  await editNewest(page);
  await page.keyboard.type('0,5', BY_HAND);
  await page.keyboard.press('Enter');
  await total('810,35');
  await page.keyboard.press('F2');
  await editNewest(page);
  await page.getByTestId('btn-get-weight-again').click();
  await weight('0,353');
  await page.keyboard.type('0,5', BY_HAND);
  await page.keyboard.press('Enter');
  await windowGone();

  await scan(page, codeOf(cheese, 'GOOD1'));
  await see(`${cheese.name}: Эта упаковка уже в чеке`);
  await scan(page, codeOf(cheese, 'GOOD3', 1250));
  await total('1 997,85');
  expect((await sell()).match(/[\d.]+ x 950\n.*GOOD\d/g)).toEqual([
    expect.stringMatching(/^0.353 .*GOOD1$/s),
    expect.stringMatching(/^0.5 .*GOOD2$/s),
    expect.stringMatching(/^1.25 .*GOOD3$/s),
  ]);
});

it('asks for code and weight of cheese from the list, and lets no other product push it aside', async () => {
  await page.getByTestId('searchbar').fill(blueCheese.name);
  await page.keyboard.press('Enter');
  await weight('353');
  await page.getByTestId('mark-input').fill(codeOf(cigarettes, 'GOOD001'));
  await page.keyboard.press('Enter');
  await see('Некорректный формат');
  await scan(page, codeOf(cigarettes, 'GOOD001'));
  await see(`${cigarettes.name}: добавим`);
  await scan(page, codeOf(blueCheese, 'GOOD1'));
  await see(/GOOD1/);
  await page.keyboard.press('Enter');
  // 353 g at 2,50 and the cigarettes.
  await total('1 011,50');
  await sell();
});

it('takes one refused code out of a row and sells the others', async () => {
  await scan(page, [codeOf(shoes, 'GOOD1'), codeOf(shoes, 'SOLD1'), codeOf(shoes, 'GOOD2')]);
  await see(/Код выведен из оборота/);
  await page.keyboard.press('F2');
  await editNewest(page);
  await page.getByRole('button', { name: /^Убрать код.*SOLD1/ }).click();
  await page.keyboard.press('Enter');
  await total('10 980,00');
  expect((await sell()).match(/GOOD\d|SOLD/g)).toEqual(['GOOD1', 'GOOD2']);
});

it('takes no code of boots for sneakers, however it was entered', async () => {
  const [boots, unknown] = [codeOf(shoes, 'GOOD4'), codeOf({ ...shoes, barcode: '4600000000992' }, 'GOOD1')];
  const type = async (code: string, codes: number) => {
    await page.getByTestId('mark-input').fill(code);
    await page.keyboard.press('Enter');
    await vi.waitFor(async () => expect(await page.getByTestId('mark-code').count()).toBe(codes));
  };
  const refused = page.getByTestId('marks-error').getByText(`код другого товара: «${shoes.name}»`);
  await page.getByTestId('searchbar').fill('Кроссовки «Шаг» белые (43)');
  await page.keyboard.press('Enter');
  await page.getByTestId('mark-input').waitFor();
  await type(boots, 0);
  await refused.waitFor();
  // The shop knows no barcode of this one.
  await type(unknown, 1);
  await page.keyboard.press('Enter');
  await total('3 990,00');
  await page.keyboard.press('F2');
  await editNewest(page);
  await type(boots, 1);
  await refused.waitFor();
  await page.keyboard.press('Control+Delete');
  await windowGone();
});

async function sellPart(whole: string, items: number, sum: string) {
  await scan(page, codeOf(cigarillos, 'GOOD1'));
  await total(whole);
  await page.keyboard.press('F2');
  await editNewest(page);
  await page.getByTestId('otp-counter-input').fill(String(items));
  await page.keyboard.press('Enter');
  await total(sum);
  expect(await sell()).toContain(`${items} x 15\n`);
  const sold = { positions: [{ quantity: items }] };
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale).at(-1)?.body).toMatchObject(sold));
}

it('sells 5 of 20 from a pack, the rest of it another time, and packs out of a receipt that was put aside', async () => {
  await sellPart('300,00', 5, '75,00');
  await sellPart('15,00', 15, '225,00');
  await scan(page, codeOf(cigarillos, 'GOOD1'));
  await see(/Код выведен из оборота/);
  await page.keyboard.press('F2');
  await editNewest(page);
  await page.keyboard.press('Control+Delete');
  await windowGone();

  const aside = codeOf(shoes, 'GOOD3');
  await scan(page, aside);
  const packs = ['GOOD002', 'GOOD003'].map((serial) => codeOf(cigarettes, serial));
  await scan(page, packs);
  await total('5 748,00');
  await page.getByTestId('points-menu').click();
  await page.getByRole('menuitem', { name: 'Отложить чек' }).click();
  await total('0,00');
  await scan(page, aside);
  await see(`${shoes.name}: Эта упаковка в отложенном чеке`);
  await page.getByTestId('searchbar').fill(shoes.name);
  await page.keyboard.press('Enter');
  await page.getByTestId('mark-input').waitFor();
  await scan(page, aside);
  await see('Код присутствует в отложенном чеке');
  await page.keyboard.press('Escape');
  await windowGone();
  await scan(page, packs);
  await see(`${cigarettes.name}: Эта упаковка в отложенном чеке`);
  const sellHere = page.getByRole('button', { name: 'Продать в этом чеке' });
  // Each pack has a button of its own.
  for (const [sold, sum] of ['129,00', '258,00', '5 748,00'].entries()) {
    await expect.poll(() => sellHere.count()).toBe(3 - sold);
    await sellHere.first().click();
    await total(sum);
  }
  await openPage(page, 'Отложенные чеки');
  await see('Отложенных чеков нет');
});
