import { createTxt } from './texts.ts';

/** The texts of the settings screens. */
export const settingsTxt = createTxt({
  ru: {
    'settings-page.menu': 'Разделы настроек',

    'fr-settings.unknown-property-value': 'неизвестно',
    'fr-settings.disconnect': 'Отключить',
    'fr-settings.title': 'Фискальный регистратор',
    'fr-settings.not-connected': 'ККТ не подключена. Без неё касса не печатает чеки. Выберите производителя:',
    'fr-settings.none-in-country': 'Касса не подключает ККТ этой страны. Пробивайте чеки на отдельной.',
    'fr-settings.module-title': 'Фискальный модуль E-POS',
    'fr-settings.module-version': 'Версия:',
    'fr-settings.paper-width': 'Ширина чековой ленты',
    'fr-settings.connect-another': 'Подключить другую ККТ',
    'fr-settings.silent': 'ККТ не отвечает. Проверьте, что она включена и подключена к компьютеру.',
    'fr-settings.open-shift-title': 'Смена на этой ККТ ещё открыта',
    'fr-settings.open-shift-text': 'Закрыть её можно, только пока ККТ подключена.',
    'fr-settings.open-shift-leave': 'Всё равно продолжить',
    'fr-settings.open-shift-stay': 'Оставить',
    'fr-settings.serial-number': 'Заводской номер:',
    'fr-settings.connection': 'Подключение:',
    'fr-settings.fiscal-storage': 'Фискальный накопитель:',
    'fr-settings.data-format': 'Версия ФФД:',
    'fr-settings.buyer-label': 'Печатать на чеке покупателя и его {taxNumber, select, iin {ИИН} other {ИНН}}',
    'fr-settings.buyer-description': 'Если покупатель выбран в чеке.',
    'fr-settings.emergency-label': 'Аварийный режим проверки кодов',
    'fr-settings.emergency-description':
      'ККТ не проверяет коды маркировки. Включайте, только если система маркировки сообщила о сбое.',

    'language-settings.title': 'Язык',
    'language-settings.open-receipt': 'Сначала завершите или очистите чек: при перезапуске он пропадёт.',
  },
  uz: {
    'settings-page.menu': 'Sozlamalar boʻlimlari',

    'fr-settings.unknown-property-value': 'nomaʼlum',
    'fr-settings.disconnect': 'Uzish',
    'fr-settings.title': 'Fiskal registrator',
    'fr-settings.not-connected': 'KKT ulanmagan. Usiz kassa cheklarni chop etmaydi. Ishlab chiqaruvchini tanlang:',
    'fr-settings.none-in-country': 'Kassa bu mamlakatning KKTlarini ulamaydi. Cheklarni alohida KKTda chop eting.',
    'fr-settings.module-title': 'E-POS fiskal moduli',
    'fr-settings.module-version': 'Versiya:',
    'fr-settings.paper-width': 'Chek lentasining kengligi',
    'fr-settings.connect-another': 'Boshqa KKTni ulash',
    'fr-settings.silent': 'KKT javob bermayapti. U yoqilgan va kompyuterga ulanganini tekshiring.',
    'fr-settings.open-shift-title': 'Bu KKTdagi smena hali ochiq',
    'fr-settings.open-shift-text': 'Uni faqat KKT ulangan paytda yopish mumkin.',
    'fr-settings.open-shift-leave': 'Baribir davom etish',
    'fr-settings.open-shift-stay': 'Qoldirish',
    'fr-settings.serial-number': 'Zavod raqami:',
    'fr-settings.connection': 'Ulanish:',
    'fr-settings.fiscal-storage': 'Fiskal xotira:',
    'fr-settings.data-format': 'FFD versiyasi:',
    'fr-settings.buyer-label': 'Chekda xaridor va uning {taxNumber, select, iin {IINini} other {STIRini}} chop etish',
    'fr-settings.buyer-description': 'Agar chekda xaridor tanlangan boʻlsa.',
    'fr-settings.emergency-label': 'Kodlarni tekshirishning avariya rejimi',
    'fr-settings.emergency-description':
      'KKT markirovka kodlarini tekshirmaydi. Faqat markirovka tizimi nosozlik haqida xabar bergan boʻlsa yoqing.',

    'language-settings.title': 'Til',
    'language-settings.open-receipt': 'Avval chekni yakunlang yoki tozalang: kassa qayta ishga tushganda u yoʻqoladi.',
  },
});
