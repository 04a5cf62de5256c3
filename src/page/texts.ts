import { createTxt } from '#shared/texts/texts.ts';

export const pageTxt = createTxt({
  ru: {
    'crash.check-last-sale': 'Касса перезапустилась после сбоя. Проверьте последнюю продажу в истории операций.',
    'reload.title': 'Загрузить страницу заново?',
    'reload.loss': 'То, что не закончено, пропадёт: открытый чек, окно, оплата.',
    'update.postponed': 'Касса обновится и перезапустится, как только вы закончите с чеком и оплатой.',
  },
  uz: {
    'crash.check-last-sale':
      'Kassa nosozlikdan keyin qayta ishga tushdi. Operatsiyalar tarixida oxirgi sotuvni tekshiring.',
    'reload.title': 'Sahifa qaytadan yuklansinmi?',
    'reload.loss': 'Tugallanmagan ishlar yoʻqoladi: ochiq chek, oyna, toʻlov.',
    'update.postponed': 'Chek va toʻlovni yakunlashingiz bilan Kassa yangilanadi va qayta ishga tushadi.',
  },
});
