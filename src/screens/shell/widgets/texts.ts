/*
 * Supplies the wording of the warning about another register, in Russian and Uzbek under the same
 * keys.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * tellLastOnline fills {dateTime} with a moment such as 05.05.2026 12:16; the sentence around it
 * differs, and Uzbek begins with it. 'warning.no-data' replaces the name of a printer or program
 * that the store doesn't report.
 */
export const warningTxt = createTxt({
  ru: {
    'warning.title': 'Здесь недавно работала другая касса',
    'warning.last-online-date': 'Была на связи {dateTime}',
    'warning.no-data': 'нет данных',
    'warning.cheque-printer': 'ККТ',
    'warning.software': 'Программа',
    'warning.advice': 'Две кассы в одной точке продаж путают смены и наличные. Входите, если та касса закрыта.',
    'warning.continue': 'Войти здесь',
    'warning.back': 'Выбрать другую точку',
  },
  uz: {
    'warning.title': 'Bu yerda yaqinda boshqa kassa ishlagan',
    'warning.last-online-date': '{dateTime} da aloqada boʻlgan',
    'warning.no-data': 'maʼlumot yoʻq',
    'warning.cheque-printer': 'KKT',
    'warning.software': 'Dastur',
    'warning.advice':
      'Bitta savdo nuqtasidagi ikkita kassa smena va naqd pulni chalkashtiradi. Oʻsha kassa yopiq boʻlsa, kiring.',
    'warning.continue': 'Shu yerda kirish',
    'warning.back': 'Boshqa nuqtani tanlash',
  },
});
