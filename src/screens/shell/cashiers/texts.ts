import { createTxt } from '#shared/texts/texts.ts';

export const cashiersTxt = createTxt({
  ru: { 'cashiers-list.empty-list-message': 'Список пуст' },
  uz: { 'cashiers-list.empty-list-message': 'Roʻyxat boʻsh' },
});

/** The button and its window speak Russian everywhere. */
export const CASHIER_MESSAGES = {
  'cashier-btn-label': 'Кассир:',
  'cashier-title-modal': 'Выбор Кассира',
} as const;
