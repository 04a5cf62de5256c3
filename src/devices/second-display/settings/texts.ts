import { createTxt } from '#shared/texts/texts.ts';

/** The texts of both displays that the customer looks at. */
export const customerDisplaySettingsTxt = createTxt({
  ru: {
    'customer-display-settings.title': 'Дисплеи покупателя',

    'second-display-settings.title': 'Второй экран',
    'second-display-settings.description':
      'Подключите ещё один монитор и выберите его здесь: покупатель увидит на нём чек.',
    'second-display-settings.description-qr':
      'Подключите ещё один монитор и выберите его здесь: покупатель увидит чек и QR-код.',
    'second-display-settings.no-displays':
      'Второго экрана не видно. Проверьте кабель и включите в системе режим «Расширить», а не «Дублировать».',
    'second-display-settings.display-label': 'Экран',
    'second-display-settings.connect-button': 'Показывать покупателю',
    'second-display-settings.reopen-button': 'Открыть снова',
    'second-display-settings.connected': '{name}: подключён',
    'second-display-settings.closed': '{name}: окно закрыто',
    'second-display-settings.absent': 'Экран отключён от компьютера. Когда он вернётся, касса откроет его сама.',
    'second-display-settings.test-button': 'Показать тестовый код',
    'second-display-settings.clear-button': 'Убрать код',
    'second-display-settings.disconnect-button': 'Отключить',

    'qr-display-settings.modal-title': 'Подключение дисплея QR-кодов',
    'qr-display-settings.connect-step-one': 'Подключите дисплей к компьютеру по USB.',
    'qr-display-settings.turn-on-display-instruction': 'Включите его и выберите порт.',
    'qr-display-settings.port-label': 'Порт',
    'qr-display-settings.find-button': 'Найти дисплей',
    'qr-display-settings.mertech-qr-displays-only-label': 'Касса работает только с дисплеями Mertech QR.',
    'qr-display-settings.alert-error': 'Ошибка',
    'qr-display-settings.searching-message': 'Ищем дисплей',
    'qr-display-settings.windows-only': 'Дисплеи Mertech QR работают с кассой только в Windows.',
  },
  uz: {
    'customer-display-settings.title': 'Xaridor displeylari',

    'second-display-settings.title': 'Ikkinchi ekran',
    'second-display-settings.description':
      'Yana bitta monitor ulang va uni shu yerda tanlang: xaridor unda chekini koʻradi.',
    'second-display-settings.description-qr':
      'Yana bitta monitor ulang va uni shu yerda tanlang: xaridor chek va QR kodni koʻradi.',
    'second-display-settings.no-displays':
      'Ikkinchi ekran koʻrinmayapti. Kabelni tekshiring va tizimda «Takrorlash» emas, «Kengaytirish» rejimini yoqing.',
    'second-display-settings.display-label': 'Ekran',
    'second-display-settings.connect-button': 'Xaridorga koʻrsatish',
    'second-display-settings.reopen-button': 'Qayta ochish',
    'second-display-settings.connected': '{name}: ulangan',
    'second-display-settings.closed': '{name}: oyna yopilgan',
    'second-display-settings.absent': 'Ekran kompyuterdan uzilgan. U qaytganda kassa uni oʻzi ochadi.',
    'second-display-settings.test-button': 'Sinov kodini koʻrsatish',
    'second-display-settings.clear-button': 'Kodni olib tashlash',
    'second-display-settings.disconnect-button': 'Uzish',

    'qr-display-settings.modal-title': 'QR-kod displeyini ulash',
    'qr-display-settings.connect-step-one': 'Displeyni USB orqali kompyuterga ulang.',
    'qr-display-settings.turn-on-display-instruction': 'Uni yoqing va portni tanlang.',
    'qr-display-settings.port-label': 'Port',
    'qr-display-settings.find-button': 'Displeyni topish',
    'qr-display-settings.mertech-qr-displays-only-label': 'Kassa faqat Mertech QR displeylari bilan ishlaydi.',
    'qr-display-settings.alert-error': 'Xato',
    'qr-display-settings.searching-message': 'Displey qidirilmoqda',
    'qr-display-settings.windows-only': 'Mertech QR displeylari kassa bilan faqat Windows tizimida ishlaydi.',
  },
});
