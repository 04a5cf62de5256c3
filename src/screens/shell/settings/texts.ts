/*
 * Holds the wording of the application's settings in Russian and Uzbek, and makes from it the
 * lookup that the section's title calls with a key. `{reason}` is a place to be filled by the
 * caller: with 'диск полон' the Russian text becomes 'Настройка не сохранена: диск полон'.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same keys, so a key added, renamed or removed in one needs the same in
 * the other, with its placeholders spelled alike.
 */
export const applicationSettingsTxt = createTxt({
  ru: {
    'application-settings.title': 'Касса и принтер',
    'application-settings.additional-payment-label': 'Картой на отдельном терминале',
    'application-settings.additional-payment-description':
      'Предлагать этот способ оплаты и тогда, когда терминал подключён к кассе.',
    'application-settings.fast-quantity-label': 'Быстрый ввод количества',
    'application-settings.fast-quantity-description': 'Спрашивать количество сразу, как только товар выбран.',
    'application-settings.no-printers':
      'Принтеров нет. Подключите принтер к компьютеру, установите его в системе и обновите список.',
    'application-settings.retry-button': 'Обновить список',
    'application-settings.not-saved': 'Настройка не сохранена: {reason}',
  },
  uz: {
    'application-settings.title': 'Kassa va printer',
    'application-settings.additional-payment-label': 'Alohida terminalda karta bilan',
    'application-settings.additional-payment-description':
      'Terminal kassaga ulangan boʻlsa ham, bu toʻlov usulini taklif qilish.',
    'application-settings.fast-quantity-label': 'Miqdorni tez kiritish',
    'application-settings.fast-quantity-description': 'Tovar tanlanishi bilanoq miqdorni soʻrash.',
    'application-settings.no-printers':
      'Printer topilmadi. Printerni kompyuterga ulang, tizimga oʻrnating va roʻyxatni yangilang.',
    'application-settings.retry-button': 'Roʻyxatni yangilash',
    'application-settings.not-saved': 'Sozlama saqlanmadi: {reason}',
  },
});
