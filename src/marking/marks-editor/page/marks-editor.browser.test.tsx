/*
 * Runs the marks editor, its counter for opened packs and the weight editor in a browser, with
 * scans sent as key presses. Small hosts keep the marks in state, since MarksEditor reports a new
 * list and relies on getting it back as a prop. The codes under test differ in the last digit of
 * their serials, and the lists on the page are compared by that digit. Expected messages are in
 * Russian, so the language is set before each test.
 */
import { useState } from 'react';
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PackagingType } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { pressKeys, scannerKeys } from '#shared/page/scanner.fixture.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import type { CheckedMark } from '../../marks-check/status.ts';
import { EditMarkedWeightAssortment, MarksEditor, type MarksEditorProps } from './index.ts';
import { OtpCounter } from './OtpCounter.tsx';

const GTIN = '04600000000046';
/**
 * GS1 element strings: 01 leads the product number, 21 the serial, and the control character ends
 * a part of variable length. 3103 leads a net weight in kilograms with three decimals, so its six
 * digits are grams: 001250 is 1250 g. Without grams that part is left out.
 */
const code = (serial: string, grams = '') => `01${GTIN}21${serial}\u001d93dGVz${grams && `\u001d3103${grams}`}`;
const [first, second, third] = ['serial-000001', 'serial-000002', 'serial-000003'].map((serial) => code(serial)) as [
  string,
  string,
  string,
];
const scan = (scanned: string) => pressKeys(commands.pressKeys, scannerKeys(scanned));
const shown = () =>
  page
    .getByTestId('mark-code-value')
    .elements()
    .map(({ textContent }) => textContent?.slice(-1));

beforeEach(() => updateAppLanguage('ru'));

function Editor(props: Partial<MarksEditorProps>) {
  const [marks, setMarks] = useState<readonly CheckedMark[]>(props.marks ?? []);
  return <MarksEditor markType="WATER" {...props} marks={marks} onChange={setMarks} />;
}

test('takes scanned and typed codes once each, and says what is wrong with the others', async () => {
  const others: string[] = [];
  // push returns the new length, so a scan shorter than 14 characters is recorded and counts as
  // taken. A longer one gives false and goes on to the editor.
  await render(
    <Editor
      marksInReceipt={[third]}
      onOtherScan={async (scanned) => scanned.length < 14 && others.push(scanned) > 0}
    />,
  );
  await scan(first);
  await expect.poll(shown).toEqual(['1']);
  // Typed text doesn't pass through onOtherScan: these 13 digits are judged as a code and
  // recognised as a barcode. That is why others holds a single entry at the end, the one from the
  // scan.
  await page.getByTestId('mark-input').fill('4600439930155');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('marks-error')).toHaveTextContent('Это штрихкод');
  // What comes next takes its place.
  await userEvent.keyboard('0');
  await expect.element(page.getByTestId('mark-input')).toHaveValue('0');
  await page.getByTestId('mark-input').fill(second);
  await userEvent.keyboard('{Enter}');
  await expect.poll(shown).toEqual(['1', '2']);
  // The first code is refused as a repeat because it was added after the editor opened; one that
  // was there from the start would get the focus on its button instead.
  for (const [scanned, error] of [
    [first, 'Коды должны быть уникальны'],
    [third, 'Код присутствует в чеке'],
    [`${first}x`, 'Некорректный формат'],
  ] as const) {
    await scan(scanned);
    await expect.element(page.getByTestId('marks-error')).toHaveTextContent(error);
  }
  await scan('4600439930155');
  expect(others).toEqual(['4600439930155']);
  await page.getByRole('button', { name: `Убрать код ${first}` }).click();
  await expect.poll(shown).toEqual(['2']);
});

test('keeps all the codes that were looked up at the same time', async () => {
  let answer = (_isOther: boolean) => {};
  const lookedUp = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  await render(<Editor onOtherScan={() => lookedUp} />);
  await scan(first);
  await scan(second);
  // Both scans wait for the same promise and go on one after the other. The first is flushed into
  // the state at once, so the second adds to a list that has it; otherwise it would replace it.
  answer(false);
  await expect.poll(shown).toEqual(['1', '2']);
});

test('a scan finds the code that is to be taken out', async () => {
  const marks = [first, second, third].map((value) => ({ value, status: 'SUCCESS' }));
  await render(<Editor marks={marks} />);
  // This code was there when the editor opened, so its scan moves the focus to its remove button,
  // and Enter presses that.
  await scan(second);
  await expect.element(page.getByRole('button', { name: `Убрать код ${second}` })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(shown).toEqual(['1', '3']);
});

test('shows checks only of codes that the receipt holds', async () => {
  const marks = [{ value: first, status: 'SUCCESS' }];
  await render(<Editor isFfdV120 marks={marks} />);
  // No marksInPosition is given, so the codes that the editor opened with stand in for it; the
  // second comes later and gets no status.
  await scan(second);
  await expect.poll(shown).toEqual(['1', '2']);
  expect(page.getByText('Код проверен').elements().length).toBe(1);
  expect(page.getByTestId('marks-check-status').elements().length).toBe(1);
});

describe('of an opened pack', () => {
  const counter = page.getByTestId('otp-counter-input');
  // Sold is what the parent hears, left is what the field shows once it loses the focus. A refused
  // text stays, as 25 does while 20 are sold; an empty field is no refusal and is filled with 1.
  test.each<[typed: string, sold: number, left: string]>([
    ['5', 5, '5'],
    ['0', 1, '0'],
    ['{Backspace}', 1, '1'],
    ['25', 20, '25'],
    ['12,5', 12, '12,5'],
    ['1a5', 1, '1a5'],
  ])('%j sells %d', async (typed, sold, left) => {
    let quantity: number | undefined;
    await render(
      <OtpCounter mark={first} initialQuantity={3} pack={{ quantity: 20 }} onChange={(items) => (quantity = items)} />,
    );
    expect(quantity).toBe(3);
    await userEvent.clear(counter);
    await counter.click();
    await userEvent.keyboard(typed);
    // Checked before the focus moves: the quantity is reported while typing.
    expect(quantity).toBe(sold);
    await userEvent.tab();
    await expect.element(counter).toHaveValue(left);
  });

  test('an order keeps to its number; another scan of the pack sells all of it', async () => {
    const pack = { quantity: 20, barcode: GTIN };
    const { rerender } = await render(<OtpCounter mark={first} initialQuantity={3} pack={pack} isOrder />);
    await expect.element(page.getByTestId('otp-counter-label')).toHaveTextContent('из 3');
    await expect.element(page.getByTestId('otp-counter-plus')).toBeDisabled();
    // The text is state and stays at 3 over the rerender, so minus is off for want of the right to
    // delete, not because of the lower limit.
    await rerender(<OtpCounter mark={first} pack={pack} allowDeleteReceiptPositions={false} />);
    await expect.element(page.getByTestId('otp-counter-minus')).toBeDisabled();
    await rerender(<OtpCounter mark={second} pack={pack} allowDeleteReceiptPositions={false} />);
    await expect.element(counter).toHaveValue('20');
  });

  test('says how many are left, and where only the whole pack can be sold', async () => {
    const opened = { partialDisposal: true, packs: [{ quantity: 20 }], marks: [{ value: first, status: 'SUCCESS' }] };
    const { rerender } = await render(<Editor {...opened} />);
    await expect.element(page.getByText('упаковку можно продать только целиком')).toBeVisible();
    await rerender(<Editor {...opened} partialDisposalEnabled leftByCode={async () => 15} />);
    await expect.element(page.getByText('В упаковке осталось 15 из 20')).toBeVisible();
    // The counter starts at 1, where the hint is plain text; 16 is more than the 15 left and turns
    // it into an alert.
    await counter.fill('16');
    await expect.element(page.getByRole('alert')).toHaveTextContent('осталось 15 из 20');
  });
});

const packed = code('serial-000001', '001250');

/**
 * The weight passed in stays 1250 throughout: the field is expected to follow the code even so.
 */
function Edited({ onChangeWeight }: { onChangeWeight: (weight: string) => void }) {
  const [marks, setMarks] = useState<readonly CheckedMark[]>([{ value: packed, status: 'SUCCESS' }]);
  return (
    <EditMarkedWeightAssortment
      markType="MILK"
      assortment={{ name: 'Сыр', uom: 'г', packagingType: PackagingType.Weight }}
      weight="1250"
      marks={marks}
      onChangeMarks={setMarks}
      onChangeWeight={onChangeWeight}
    />
  );
}

test('a weight that the code tells is not typed, unless the code goes', async () => {
  const weights: string[] = [];
  await render(<Edited onChangeWeight={(weight) => weights.push(weight)} />);
  const field = page.getByTestId('input-for-weight');
  await expect.element(field).toBeDisabled();
  await expect.element(field).toHaveValue('1 250');
  await page.getByTestId('mark-code-clear').click();
  await expect.element(field).toBeEnabled();
  await expect.element(field).toHaveValue('');
  await scan(code('serial-000002', '000300'));
  await expect.element(field).toBeDisabled();
  expect(weights).toEqual(['1250', '', '300']);
});

test('a weight that the codes of the country never tell is typed', async () => {
  marksService.updateCountryInstance('uz');
  // The service is shared by the tests here; the hook puts the country back even when this one
  // fails.
  onTestFinished(() => marksService.updateCountryInstance('ru'));
  await render(<Edited onChangeWeight={() => {}} />);
  await expect.element(page.getByTestId('input-for-weight')).toBeEnabled();
});
