import { createTxt } from './texts.ts';

/** The texts of the settings screens. */
export const settingsTxt = createTxt({
  ru: {
    'settings-page.title': 'Настройки',
    'settings-page.menu': 'Разделы настроек',

    'fr-settings.unknown-property-value': 'неизвестно',
    'fr-settings.disconnect': 'Отключить',

    'language-settings.title': 'Язык',
    'language-settings.open-receipt': 'Сначала завершите или очистите чек: при перезапуске он пропадёт.',

    'sync-settings.title': 'Обмен данными',
    'sync-settings.description':
      'Касса обновляет товары, цены и кассиров сама. Обновите вручную, если что-то изменили в сервисе и не хотите ждать.',
    'sync-settings.last-date': 'Последнее обновление: {date}',
    'sync-settings.never': 'Данные ещё не обновлялись.',
    'sync-settings.button': 'Обновить всё',
    'sync-settings.failed': 'Данные не обновлены: {reason}',
  },
  uz: {
    'settings-page.title': 'Sozlamalar',
    'settings-page.menu': 'Sozlamalar boʻlimlari',

    'fr-settings.unknown-property-value': 'nomaʼlum',
    'fr-settings.disconnect': 'Uzish',

    'language-settings.title': 'Til',
    'language-settings.open-receipt': 'Avval chekni yakunlang yoki tozalang: kassa qayta ishga tushganda u yoʻqoladi.',

    'sync-settings.title': 'Maʼlumot almashish',
    'sync-settings.description':
      'Kassa tovarlar, narxlar va kassirlarni oʻzi yangilaydi. Xizmatda biror narsani oʻzgartirgan boʻlsangiz va kutishni istamasangiz, qoʻlda yangilang.',
    'sync-settings.last-date': 'Oxirgi yangilanish: {date}',
    'sync-settings.never': 'Maʼlumotlar hali yangilanmagan.',
    'sync-settings.button': 'Hammasini yangilash',
    'sync-settings.failed': 'Maʼlumotlar yangilanmadi: {reason}',
  },
});
