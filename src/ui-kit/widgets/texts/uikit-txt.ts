/*
 * Holds the Russian and Uzbek texts of the shared widgets under the same keys and joins them into
 * one lookup, `uikitTxt`, which takes a key and, where the text has placeholders, their values.
 * The part of a key before the first dot groups the texts of one widget. The language can change
 * while the program runs, so a text is best looked up when it is drawn: one read into a constant
 * as a module loads, as the SMS store does with its failure message, keeps the language of that
 * moment.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * This table has no type annotation on purpose of its keys: TypeScript infers them one by one, and
 * `uz` is checked against them; a plain `Record<string, string>` here would end that check. Names
 * in braces are filled by the caller and must match what it passes: `repeat-in` with `seconds` 59
 * reads "Новый код — через 59 с". Plural texts choose a form by `count`: 21 takes `one` and gives
 * "балл", 22 takes `few` and gives "балла", 12 takes `many` and gives "баллов". Fractions such as
 * 1.5 take `other`, so that form is needed too.
 */
const ru = {
  'bonus-view.title': 'Бонусы',
  'bonus-view.continue-button': 'Продолжить',
  'bonus-view.points-debit-title': 'Списание баллов',
  'bonus-view.confirm-write-off-button': 'Подтвердить списание',
  'bonus-view.balance': 'На счёте',
  'bonus-view.earn-option': 'Начислить',
  'bonus-view.spend-option': 'Списать',
  'bonus-view.edit-button': 'Изменить число баллов',
  'bonus-view.unavailable-text': 'Недоступно',
  'bonus-view.counterparty-info-buyer': 'Покупатель',
  'bonus-view.total-amount-without-discounts': 'Сумма без скидок',
  'bonus-view.total-with-discount': 'Сумма со скидкой',
  'bonus-view.bonus-word-form': '{count, plural, one {балл} few {балла} many {баллов} other {балла}}',
  'bonus-view.earned-word-form': '{count, plural, one {начислен} few {начислено} many {начислено} other {начислено}}',

  'product-list.empty-state-title': 'Ничего не найдено',
  'product-list.create-button': 'Создать товар',
  'product-list.favorite': 'Избранное',

  'pinpad.bank-list.other-bank-label': 'Другой банк',

  'qr-display-settings.mertech-qr-display-for-sbp': 'Дисплей Mertech для QR-кодов СБП',
  'qr-display-settings.description':
    'Покупатель увидит QR-код для оплаты на дисплее. Подключите дисплей к компьютеру по USB.',
  'qr-display-settings.connect-button': 'Подключить',
  'qr-display-settings.disconnect-button': 'Отключить',
  'qr-display-settings.show-test-code-button': 'Показать тестовый код',
  'qr-display-settings.clear-display-button': 'Очистить дисплей',

  'select-language.selected-language': 'Язык кассы',
  'select-language.untranslated-content-warning': 'Часть текстов пока не переведена на узбекский язык.',
  'select-language.reboot-cash-register-dialog-title': 'Перезапустить кассу?',
  'select-language.reboot-required-message': 'Язык изменится после перезапуска кассы.',
  'select-language.confirm-reboot-button': 'Перезапустить',
  'select-language.cancel-button': 'Отмена',

  'select-size-check.option-58mm': '58 мм',
  'select-size-check.option-80mm': '80 мм',

  'settings-auto-print.web-app-only-settings-note': 'Эти настройки меняются в веб-версии сервиса.',
  'settings-auto-print.auto-print-fiscal-operations': 'Печатать фискальные чеки автоматически',
  'settings-auto-print.non-fiscal-receipt-auto-print-switch-label': 'Печатать нефискальные чеки автоматически',

  'size-check-select.receipt-print-format': 'Печать товарных чеков',
  'size-check-select.printer-label': 'Принтер',
  'size-check-select.paper-size-label': 'Бумага',
  'size-check-select.test-print-button': 'Напечатать пробную страницу',
  'size-check-select.test-print-demo-text': 'Пробная печать. Если текст виден полностью, принтер настроен верно.',
  'size-check-select.paper-a4': 'Бумага А4',
  'size-check-select.ribbon-80mm': 'Лента 80 мм',
  'size-check-select.tape-56mm': 'Лента 56 мм',

  'printer-list.paid-amount': 'Товарный чек на {amount}',
  'printer-list-dialog.printing-settings-description': 'Выберите принтер и бумагу. Касса запомнит выбор.',
  'printer-list.save-settings-and-print-receipt-button': 'Сохранить и напечатать чек',

  'qr-code.scan-code-instruction': 'Отсканируйте код',
  'qr-code.phone-text': 'камерой телефона',

  'vendor.instruction': 'Инструкция',

  'create-counterparty.title': 'Новый покупатель',
  'create-counterparty.last-name': 'Фамилия',
  'create-counterparty.first-name': 'Имя',
  'create-counterparty.middle-name': 'Отчество',
  'create-counterparty.description-label': 'Комментарий',
  'create-counterparty.customer-name': 'ФИО',
  'create-counterparty.phone-field-label': 'Телефон',
  'create-counterparty.discount-card-number-label': 'Номер дисконтной карты',
  'create-counterparty.sex-field-label': 'Пол',
  'create-counterparty.birth-date-field-label': 'Дата рождения',
  'create-counterparty.email-field-label': 'Эл. почта',
  'create-counterparty.required-fields-message': 'Заполните обязательные поля: {fields}',
  'create-counterparty.loyalty-program-registration-error':
    'Не удалось зарегистрировать покупателя в бонусной программе',
  'create-counterparty.create-button': 'Создать покупателя',

  'sms-confirmation.code-label': 'Код из СМС',
  'sms-confirmation.wrong-code': 'Код не подошёл. Попросите назвать его ещё раз.',
  'sms-confirmation.repeat': 'Отправить новый код',
  'sms-confirmation.repeat-in': 'Новый код — через {seconds} с',
  'sms-confirmation.confirm-button': 'Подтвердить',
  'sms-confirmation.message-code-request-failed': 'Не удалось отправить код. Проверьте номер телефона и повторите.',

  'discount-select.discount-label': 'Скидка',
  'discount-select.total-price-label': 'Сумма со скидкой:',
  'discount-type-radio.percent-option': '%',
  'discount-type-radio.amount-option': 'Сумма',

  'eps-qr.scan-qr-code-from-app': 'Отсканируйте QR-код на телефоне покупателя:',
  'eps-qr.type-code': 'или введите код',
  'eps-qr.cancel-button': 'Отменить оплату',

  'keg-item.keg-note-default': 'Кега без примечания',
  'keg-item.opened-date-time': 'Вскрыта {date} в {time}',
  'keg-list.select-keg-label': 'Выберите кегу',
  'create-keg.validation-success-message': 'Код кеги проверен',

  'add-assortment-dispensing.edit-title': 'Изменение позиции',
  'add-assortment-dispensing.save-button': 'Сохранить',
  'add-assortment-dispensing.unit-of-measurement-liter': 'л',
  'add-assortment-dispensing.keg-with-note': 'Кега: {note}',
  'add-assortment-on-tap-lightbox.title': 'Пиво на розлив',
};

/**
 * The `Record` type makes a key that is missing here, or that `ru` doesn't have, a compile error,
 * so a text is added to or removed from both tables together. The type doesn't look inside the
 * strings: placeholder names must be kept by hand, though their order may follow the grammar, as
 * with `{date}` and `{time}` in `opened-date-time`. Uzbek nouns don't change after a number, so
 * `other` alone serves every count. The letters oʻ and gʻ are written with the sign ʻ; a straight
 * apostrophe would end the single-quoted string.
 */
const uz: Record<keyof typeof ru, string> = {
  'bonus-view.title': 'Bonuslar',
  'bonus-view.continue-button': 'Davom etish',
  'bonus-view.points-debit-title': 'Ballarni yechish',
  'bonus-view.confirm-write-off-button': 'Yechishni tasdiqlash',
  'bonus-view.balance': 'Hisobda',
  'bonus-view.earn-option': 'Hisoblash',
  'bonus-view.spend-option': 'Yechish',
  'bonus-view.edit-button': 'Ballar sonini oʻzgartirish',
  'bonus-view.unavailable-text': 'Mavjud emas',
  'bonus-view.counterparty-info-buyer': 'Xaridor',
  'bonus-view.total-amount-without-discounts': 'Chegirmasiz summa',
  'bonus-view.total-with-discount': 'Chegirma bilan summa',
  'bonus-view.bonus-word-form': '{count, plural, other {ball}}',
  'bonus-view.earned-word-form': '{count, plural, other {hisoblandi}}',

  'product-list.empty-state-title': 'Hech narsa topilmadi',
  'product-list.create-button': 'Tovar yaratish',
  'product-list.favorite': 'Saralangan',

  'pinpad.bank-list.other-bank-label': 'Boshqa bank',

  'qr-display-settings.mertech-qr-display-for-sbp': 'Tezkor toʻlov QR kodlari uchun Mertech displeyi',
  'qr-display-settings.description':
    'Xaridor toʻlov uchun QR kodni displeyda koʻradi. Displeyni kompyuterga USB orqali ulang.',
  'qr-display-settings.connect-button': 'Ulash',
  'qr-display-settings.disconnect-button': 'Uzish',
  'qr-display-settings.show-test-code-button': 'Sinov kodini koʻrsatish',
  'qr-display-settings.clear-display-button': 'Displeyni tozalash',

  'select-language.selected-language': 'Kassa tili',
  'select-language.untranslated-content-warning': 'Matnlarning bir qismi hali oʻzbek tiliga tarjima qilinmagan.',
  'select-language.reboot-cash-register-dialog-title': 'Kassa qayta ishga tushirilsinmi?',
  'select-language.reboot-required-message': 'Til kassa qayta ishga tushirilgandan keyin oʻzgaradi.',
  'select-language.confirm-reboot-button': 'Qayta ishga tushirish',
  'select-language.cancel-button': 'Bekor qilish',

  'select-size-check.option-58mm': '58 mm',
  'select-size-check.option-80mm': '80 mm',

  'settings-auto-print.web-app-only-settings-note': 'Bu sozlamalar xizmatning veb-versiyasida oʻzgartiriladi.',
  'settings-auto-print.auto-print-fiscal-operations': 'Fiskal cheklarni avtomatik chop etish',
  'settings-auto-print.non-fiscal-receipt-auto-print-switch-label': 'Nofiskal cheklarni avtomatik chop etish',

  'size-check-select.receipt-print-format': 'Tovar cheklarini chop etish',
  'size-check-select.printer-label': 'Printer',
  'size-check-select.paper-size-label': 'Qogʻoz',
  'size-check-select.test-print-button': 'Sinov sahifasini chop etish',
  'size-check-select.test-print-demo-text': 'Sinov chop etish. Matn toʻliq koʻrinsa, printer toʻgʻri sozlangan.',
  'size-check-select.paper-a4': 'A4 qogʻoz',
  'size-check-select.ribbon-80mm': '80 mm lenta',
  'size-check-select.tape-56mm': '56 mm lenta',

  'printer-list.paid-amount': 'Tovar cheki: {amount}',
  'printer-list-dialog.printing-settings-description': 'Printer va qogʻozni tanlang. Kassa tanlovni eslab qoladi.',
  'printer-list.save-settings-and-print-receipt-button': 'Saqlash va chekni chop etish',

  'qr-code.scan-code-instruction': 'Kodni skanerlang',
  'qr-code.phone-text': 'telefon kamerasi bilan',

  'vendor.instruction': 'Yoʻriqnoma',

  'create-counterparty.title': 'Yangi xaridor',
  'create-counterparty.last-name': 'Familiya',
  'create-counterparty.first-name': 'Ism',
  'create-counterparty.middle-name': 'Otasining ismi',
  'create-counterparty.description-label': 'Izoh',
  'create-counterparty.customer-name': 'F.I.Sh.',
  'create-counterparty.phone-field-label': 'Telefon',
  'create-counterparty.discount-card-number-label': 'Chegirma kartasi raqami',
  'create-counterparty.sex-field-label': 'Jinsi',
  'create-counterparty.birth-date-field-label': 'Tugʻilgan sana',
  'create-counterparty.email-field-label': 'Elektron pochta',
  'create-counterparty.required-fields-message': 'Majburiy maydonlarni toʻldiring: {fields}',
  'create-counterparty.loyalty-program-registration-error': 'Xaridorni bonus dasturida roʻyxatdan oʻtkazib boʻlmadi',
  'create-counterparty.create-button': 'Xaridorni yaratish',

  'sms-confirmation.code-label': 'SMS orqali kelgan kod',
  'sms-confirmation.wrong-code': 'Kod toʻgʻri kelmadi. Uni yana bir bor aytishini soʻrang.',
  'sms-confirmation.repeat': 'Yangi kod yuborish',
  'sms-confirmation.repeat-in': 'Yangi kod {seconds} soniyadan keyin',
  'sms-confirmation.confirm-button': 'Tasdiqlash',
  'sms-confirmation.message-code-request-failed':
    'Kodni yuborib boʻlmadi. Telefon raqamini tekshirib, qaytadan urining.',

  'discount-select.discount-label': 'Chegirma',
  'discount-select.total-price-label': 'Chegirma bilan summa:',
  'discount-type-radio.percent-option': '%',
  'discount-type-radio.amount-option': 'Summa',

  'eps-qr.scan-qr-code-from-app': 'Xaridor telefonidagi QR-kodni skanerlang:',
  'eps-qr.type-code': 'yoki kodni kiriting',
  'eps-qr.cancel-button': 'Toʻlovni bekor qilish',

  'keg-item.keg-note-default': 'Izohsiz keg',
  'keg-item.opened-date-time': '{date} kuni soat {time} da ochilgan',
  'keg-list.select-keg-label': 'Kegni tanlang',
  'create-keg.validation-success-message': 'Keg kodi tekshirildi',

  'add-assortment-dispensing.edit-title': 'Pozitsiyani oʻzgartirish',
  'add-assortment-dispensing.save-button': 'Saqlash',
  'add-assortment-dispensing.unit-of-measurement-liter': 'l',
  'add-assortment-dispensing.keg-with-note': 'Keg: {note}',
  'add-assortment-on-tap-lightbox.title': 'Quyma pivo',
};

/** The texts of the widgets that several screens share. */
export const uikitTxt = createTxt({ ru, uz });
