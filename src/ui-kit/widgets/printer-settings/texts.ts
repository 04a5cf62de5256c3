/*
 * Holds the words of the printer instruction in Russian and Uzbek, and gives back the function
 * that `PrinterSettings.tsx` calls with a key to get one of them.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same eight keys, so a key added to one needs its pair in the other. The
 * step texts have no number of their own, because the component puts "1. " and so on before them.
 * The two `-picture` texts are the alt of the screenshots: they tell what the picture shows, such
 * as the 80 mm tape, and change together with it.
 */
export const printerSettingsTxt = createTxt({
  ru: {
    'printer-settings.link': 'Как настроить принтер — инструкция',
    'printer-settings.title': 'Настройки Windows для печати чека',
    'printer-settings.article-button': 'Подробнее о подключении принтера',
    'printer-settings.step-printer':
      'Откройте «Параметры» → «Принтеры и сканеры», выберите принтер чеков и нажмите «Настройки печати».',
    'printer-settings.step-paper':
      'Выберите бумагу шириной с ленту: 58 или 80 мм. Поля уберите, масштаб оставьте 100 %.',
    'printer-settings.step-test': 'Вернитесь в кассу и напечатайте пробную страницу.',
    'printer-settings.printer-picture': 'Окно «Принтеры и сканеры», выбран принтер чеков',
    'printer-settings.paper-picture': 'Окно «Настройки печати», выбрана лента 80 мм',
  },
  uz: {
    'printer-settings.link': 'Printerni sozlash — yoʻriqnoma',
    'printer-settings.title': 'Chek chop etish uchun Windows sozlamalari',
    'printer-settings.article-button': 'Printerni ulash haqida batafsil',
    'printer-settings.step-printer':
      '«Parametrlar» → «Printerlar va skanerlar» boʻlimini oching, chek printerini tanlang va «Chop etish sozlamalari» tugmasini bosing.',
    'printer-settings.step-paper':
      'Kengligi lentaga teng qogʻozni tanlang: 58 yoki 80 mm. Hoshiyalarni olib tashlang, masshtabni 100 % qoldiring.',
    'printer-settings.step-test': 'Kassaga qayting va sinov sahifasini chop eting.',
    'printer-settings.printer-picture': '«Printerlar va skanerlar» oynasi, chek printeri tanlangan',
    'printer-settings.paper-picture': '«Chop etish sozlamalari» oynasi, 80 mm lenta tanlangan',
  },
});
