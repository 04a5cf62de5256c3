/*
 * Holds the screen's texts in Russian and Uzbek, and makes of them the function that components
 * call with a key. Both languages carry the same keys, and a name in braces is filled from the
 * argument of that name: the list title with a count of 3 reads 'Отложены: 3' in Russian.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Add or rename a key in both languages and at its callers, some of which keep it in a constant,
 * as the removal questions do. The names in braces must match what the caller passes, but their
 * place is free: {sum} ends the Russian text and begins the Uzbek one.
 */
export const deferredReceiptTxt = createTxt({
  ru: {
    'deferred-receipt-ui.screen-title': 'Отложенные чеки',
    'deferred-receipt-ui.empty-state-message':
      'Отложенных чеков нет. Чтобы отложить чек, откройте его меню на странице продажи.',
    'deferred-receipt-ui.make-receipt-button': 'Продолжить чек',
    'deferred-receipt-ui.list-title': 'Отложены: {count}',
    'deferred-receipt-ui.delete-all-button': 'Удалить все',
    'deferred-receipt-buttons.pre-receipt-button': 'Напечатать предчек',
    'deferred-receipt-buttons.delete-receipt-button': 'Удалить чек',
    'deferred-receipt-ui.confirm-delete-all-receipts': 'Удалить все отложенные чеки?',
    'deferred-receipt-ui.confirm-dialog-remove-receipt-message': 'Удалить отложенный чек?',
    'deferred-receipt.receipt-processing': 'Обрабатываем чек',
    'deferred-receipt.taken': 'взято {sum}',
    'deferred-receipt.discount': 'Скидка',
    'deferred-receipt.total': 'Итого',
  },
  uz: {
    'deferred-receipt-ui.screen-title': 'Kechiktirilgan cheklar',
    'deferred-receipt-ui.empty-state-message':
      'Kechiktirilgan chek yoʻq. Chekni keyinga qoldirish uchun sotuv sahifasida uning menyusini oching.',
    'deferred-receipt-ui.make-receipt-button': 'Chekni davom ettirish',
    'deferred-receipt-ui.list-title': 'Kechiktirilgan: {count}',
    'deferred-receipt-ui.delete-all-button': 'Hammasini oʻchirish',
    'deferred-receipt-buttons.pre-receipt-button': 'Dastlabki chekni chop etish',
    'deferred-receipt-buttons.delete-receipt-button': 'Chekni oʻchirish',
    'deferred-receipt-ui.confirm-delete-all-receipts': 'Kechiktirilgan barcha cheklar oʻchirilsinmi?',
    'deferred-receipt-ui.confirm-dialog-remove-receipt-message': 'Kechiktirilgan chek oʻchirilsinmi?',
    'deferred-receipt.receipt-processing': 'Chek bilan ishlanmoqda',
    'deferred-receipt.taken': '{sum} olingan',
    'deferred-receipt.discount': 'Chegirma',
    'deferred-receipt.total': 'Jami',
  },
});
