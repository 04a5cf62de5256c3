import { createTxt } from '#shared/texts/texts.ts';

export const pageTxt = createTxt({
  ru: {
    title: 'Касса Вармео',
    'crash.check-last-sale': 'Касса перезапустилась после сбоя. Проверьте последнюю продажу в истории операций.',
  },
  uz: {
    title: 'Varmeo kassasi',
    'crash.check-last-sale':
      'Kassa nosozlikdan keyin qayta ishga tushdi. Operatsiyalar tarixida oxirgi sotuvni tekshiring.',
  },
});
