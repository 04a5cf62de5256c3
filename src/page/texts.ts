import { createTxt } from '#shared/texts/texts.ts';

export const pageTxt = createTxt({
  ru: {
    'crash.check-last-sale': 'Касса перезапустилась после сбоя. Проверьте последнюю продажу в истории операций.',
  },
  uz: {
    'crash.check-last-sale':
      'Kassa nosozlikdan keyin qayta ishga tushdi. Operatsiyalar tarixida oxirgi sotuvni tekshiring.',
  },
});
