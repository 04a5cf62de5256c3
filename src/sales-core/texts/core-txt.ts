import { createTxt } from '#shared/texts/texts.ts';

export const coreTxt = createTxt({
  ru: {
    'entering.title': 'Загружаем данные магазина',
    'entering.sign-out': 'Войти в другую учётную запись',
    'page.not-there': 'Этот раздел ещё не готов',
  },
  uz: {
    'entering.title': 'Doʻkon maʼlumotlari yuklanmoqda',
    'entering.sign-out': 'Boshqa hisobga kirish',
    'page.not-there': 'Bu boʻlim hali tayyor emas',
  },
});
