/*
 * Gives a screen on the exchange of data its Russian and Uzbek words through one text function.
 * The caller fills {date} and {reason}; when such a value is missing, an error is logged and the
 * pattern itself appears, braces included. Both languages must keep the same placeholders.
 */
import { createTxt } from './texts.ts';

export const syncSettingsTxt = createTxt({
  ru: {
    'sync-settings.title': 'Обмен данными',
    'sync-settings.description': 'Касса обновляет товары, цены и кассиров сама: вручную обновляйте, чтобы не ждать.',
    'sync-settings.last-date': 'Последнее обновление: {date}',
    'sync-settings.never': 'Данные ещё не обновлялись.',
    'sync-settings.button': 'Обновить всё',
    'sync-settings.failed': 'Данные не обновлены: {reason}',
  },
  uz: {
    'sync-settings.title': 'Maʼlumot almashish',
    'sync-settings.description':
      'Kassa tovarlar, narxlar va kassirlarni oʻzi yangilaydi: kutmaslik uchun qoʻlda yangilang.',
    'sync-settings.last-date': 'Oxirgi yangilanish: {date}',
    'sync-settings.never': 'Maʼlumotlar hali yangilanmagan.',
    'sync-settings.button': 'Hammasini yangilash',
    'sync-settings.failed': 'Maʼlumotlar yangilanmadi: {reason}',
  },
});
