/*
 * Holds the failure screen's texts in Russian and Uzbek and makes the lookup that ErrorBoundary
 * calls with a key. The keys are the same in both languages, so a new text goes into both.
 */
import { createTxt } from '#shared/texts/texts.ts';

export const errorBoundaryTxt = createTxt({
  ru: {
    'error-boundary.alert-image-alt': 'Ошибка',
    'error-boundary.error-message':
      'Экран не удалось показать. Оплаченные продажи сохранены: перезапустите кассу и продолжайте.',
    'error-boundary.restart-cash-register-button': 'Перезапустить кассу',
  },
  uz: {
    'error-boundary.alert-image-alt': 'Xato',
    'error-boundary.error-message':
      'Ekranni koʻrsatib boʻlmadi. Toʻlangan sotuvlar saqlangan: kassani qayta ishga tushirib, davom eting.',
    'error-boundary.restart-cash-register-button': 'Kassani qayta ishga tushirish',
  },
});
