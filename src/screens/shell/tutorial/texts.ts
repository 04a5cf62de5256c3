/*
 * Supplies the lesson's wording in Russian and Uzbek under the same keys: a title and a text for
 * each step, the button, and the label of a step button. The texts name shortcuts such as
 * Ctrl+Enter and Ctrl+Q in plain words, and nothing here ties them to the handlers, so a changed
 * shortcut means editing both languages.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Placeholders go by name, not by order: Uzbek puts {total} before {step}. Tutorial passes a
 * one-based step, so index 2 of four reads «Шаг 3 из 4».
 */
export const tutorialTxt = createTxt({
  ru: {
    'tutorial.next-button': 'Дальше',
    'tutorial.step': 'Шаг {step} из {total}',
    'tutorial.find-title': 'Найдите товар',
    'tutorial.find-text':
      'Отсканируйте штрихкод или начните печатать название. Стрелки выберут товар, Enter добавит его в чек.',
    'tutorial.pay-title': 'Примите оплату',
    'tutorial.pay-text': 'Нажмите Ctrl+Enter, чтобы перейти к оплате. Ещё раз Enter, и наличные приняты без сдачи.',
    'tutorial.shift-title': 'Откройте и закройте смену',
    'tutorial.shift-text': 'Первая продажа откроет смену сама. Вечером нажмите Ctrl+Q, выберите «Смена» и закройте её.',
    'tutorial.help-title': 'Спросите, если что-то не так',
    'tutorial.help-text': 'В меню (Ctrl+Q) есть «Помощь»: там чат с поддержкой. Продавать можно и без интернета.',
  },
  uz: {
    'tutorial.next-button': 'Keyingisi',
    'tutorial.step': '{total} qadamdan {step}-qadam',
    'tutorial.find-title': 'Tovarni toping',
    'tutorial.find-text':
      'Shtrix-kodni skanerlang yoki nomini yoza boshlang. Strelkalar tovarni tanlaydi, Enter uni chekka qoʻshadi.',
    'tutorial.pay-title': 'Toʻlovni qabul qiling',
    'tutorial.pay-text': 'Toʻlovga oʻtish uchun Ctrl+Enter bosing. Yana Enter: naqd pul qaytimsiz qabul qilinadi.',
    'tutorial.shift-title': 'Smenani oching va yoping',
    'tutorial.shift-text':
      'Birinchi sotuv smenani oʻzi ochadi. Kechqurun Ctrl+Q bosing, «Smena»ni tanlang va uni yoping.',
    'tutorial.help-title': 'Biror narsa notoʻgʻri boʻlsa, soʻrang',
    'tutorial.help-text':
      'Menyuda (Ctrl+Q) «Yordam» bor: u yerda mutaxassis bilan chat. Internetsiz ham sotish mumkin.',
  },
});
