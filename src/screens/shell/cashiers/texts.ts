import { createTxt } from '#shared/texts/texts.ts';

export const cashiersTxt = createTxt({
  ru: {
    'cashiers-list.empty-list-message': 'Список пуст',
    'cashier-btn-label': 'Кассир:',
    'cashier-title-modal': 'Выбор Кассира',
  },
  uz: {
    'cashiers-list.empty-list-message': 'Roʻyxat boʻsh',
    'cashier-btn-label': 'Kassir:',
    'cashier-title-modal': 'Kassirni tanlash',
  },
});
