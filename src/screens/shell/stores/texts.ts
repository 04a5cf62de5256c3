/*
 * Supplies the Russian and Uzbek wording for choosing a store at sign-in: a heading and a message
 * for an empty list.
 */
import { createTxt } from '#shared/texts/texts.ts';

export const storeSelectionTxt = createTxt({
  ru: {
    'store-selection.store-selection-title': 'Выберите точку продаж для входа',
    'store-selection.empty-list-message': 'Список пуст',
  },
  uz: {
    'store-selection.store-selection-title': 'Kirish uchun savdo nuqtasini tanlang',
    'store-selection.empty-list-message': 'Roʻyxat boʻsh',
  },
});
