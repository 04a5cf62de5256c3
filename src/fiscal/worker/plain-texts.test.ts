/*
 * Pins down the texts printed beside fiscal documents, with their closing line of time and shift,
 * and how the shift number follows from a register's counter.
 */
import { expect, it } from 'vitest';
import { buildDemoText, buildPreReceiptText, buildSlipText, resolvePrintShiftNumber } from './plain-texts.ts';

/**
 * Months count from zero here, so this is 5 March; its single digits show the padding.
 */
const meta = { printedAt: new Date(2024, 2, 5, 9, 7), shiftNumber: '7' };

it('closes each text with the time and the shift', () => {
  expect(buildDemoText(undefined, '  ', meta)).toBe('Тестовая печать\n05.03.2024 09:07 Смена 0007');
  expect(buildSlipText('', { shiftNumber: '12345' })).toBe('Смена 12345');
  expect(buildSlipText('Слип', meta)).toBe('Слип\n05.03.2024 09:07 Смена 0007');
  expect(buildSlipText('Слип')).toBe('Слип');
  const position = { name: 'Хлеб', quantity: '2', priceWithDiscount: '45.50', amount: '91.00' };
  expect(buildPreReceiptText({ positions: [position], amount: '91.00' })).toBe('Хлеб\n2 * 45.50 = 91.00\nИТОГ:\n91.00');
});

// Only a closed shift steps the counter back, and never below 1.
it.each([
  ['8', true, '8'],
  ['8', false, '7'],
  ['1', false, '1'],
  ['0', false, '0'],
  [' ', true, undefined],
])('takes the counter "%s" (open: %s) for the shift %s', (counter, isOpen, shift) =>
  expect(resolvePrintShiftNumber(counter, isOpen)).toBe(shift),
);
