/*
 * Holds the page's own messages in Russian and Uzbek, built by `createTxt` into a function that
 * takes a key and returns the text, as `pageTxt('update.postponed')` does in the update code.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same four keys, so a message added to one needs its counterpart in the
 * other.
 */
export const pageTxt = createTxt({
  ru: {
    'crash.check-last-sale': 'Касса перезапустилась после сбоя. Проверьте последнюю продажу в истории операций.',
    'reload.title': 'Загрузить страницу заново?',
    'reload.loss': 'Открытый чек попадёт в отложенные. Окно и оплата, которые не закончены, пропадут.',
    'update.postponed': 'Касса обновится и перезапустится, как только вы закончите с чеком и оплатой.',
  },
  uz: {
    'crash.check-last-sale':
      'Kassa nosozlikdan keyin qayta ishga tushdi. Operatsiyalar tarixida oxirgi sotuvni tekshiring.',
    'reload.title': 'Sahifa qaytadan yuklansinmi?',
    'reload.loss': 'Ochiq chek kechiktirilgan cheklarga oʻtadi. Tugallanmagan oyna va toʻlov yoʻqoladi.',
    'update.postponed': 'Chek va toʻlovni yakunlashingiz bilan Kassa yangilanadi va qayta ishga tushadi.',
  },
});
