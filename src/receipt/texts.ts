/*
 * Holds the Russian and Uzbek wording for receipt warnings and for the receipt options menu, and
 * passes it to `createTxt` as one table per language. Code looks a text up by its key, whose first
 * part names the place of use.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages have the same ten keys, so a key added, renamed or removed in one needs the same
 * change in the other. The texts are complete sentences or labels without placeholders. Uzbek
 * words use the letter ʻ and not a plain apostrophe, which would end the single-quoted string.
 */
export const legacyReceiptTxt = createTxt({
  ru: {
    'receipt-reducer.unable-to-calculate-receipt':
      'Программа лояльности не ответила: чек посчитан без неё, бонусы не спишутся и не начислятся.',
    'receipt-reducer.discount-replaced':
      'Скидку, которую вы дали на товар, заменила скидка покупателя, и она меньше. Проверьте сумму.',
    'receipt-piot-pirit-warning.message':
      'Ваша ККТ проверяет коды маркировки через ПИоТ. Убедитесь в настройках, что он работает.',
    'receipt-piot-pirit-warning.settings-button': 'Настройки',
    'receipt-options-menu.precheck-label': 'Предчек',
    'receipt-options-menu.advance-button': 'Внести аванс',
    'receipt-options-menu.clear-button': 'Очистить чек',
    'receipt-options-menu.postpone-button': 'Отложить чек',
    'receipt-options-menu.prepayment-option': 'Внести предоплату',
    'receipt-options-menu.cancel-prepayment': 'Вернуть предоплату',
  },
  uz: {
    'receipt-reducer.unable-to-calculate-receipt':
      'Sodiqlik dasturi javob bermadi: chek usiz hisoblandi, bonuslar yechilmaydi va berilmaydi.',
    'receipt-reducer.discount-replaced':
      'Tovarga bergan chegirmangiz oʻrniga xaridorning chegirmasi qoʻyildi, u kamroq. Summani tekshiring.',
    'receipt-piot-pirit-warning.message':
      'KKTingiz markirovka kodlarini PIoT orqali tekshiradi. Uning ishlayotganini sozlamalarda tekshiring.',
    'receipt-piot-pirit-warning.settings-button': 'Sozlamalar',
    'receipt-options-menu.precheck-label': 'Dastlabki chek',
    'receipt-options-menu.advance-button': 'Avans kiritish',
    'receipt-options-menu.clear-button': 'Chekni tozalash',
    'receipt-options-menu.postpone-button': 'Chekni keyinga qoldirish',
    'receipt-options-menu.prepayment-option': 'Oldindan toʻlov kiritish',
    'receipt-options-menu.cancel-prepayment': 'Oldindan toʻlovni qaytarish',
  },
});
