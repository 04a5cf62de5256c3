/*
 * Holds the wording of the scales settings in Russian and Uzbek and makes a lookup function of
 * each table. The views call such a function with a key and, where the text has placeholders, with
 * an object of values. The section's title has a table of its own, because its lookup function is
 * also exported from the folder's index, whereas the one for the settings is imported by the views
 * directly.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * A name in braces is a placeholder and has to match a property that the view passes. For
 * 'scales-settings.connected' these are `name` and `port`: with Масса-К and COM3 the Russian text
 * reads 'Масса-К, порт COM3', the Uzbek one 'Масса-К, COM3 porti'. The order of words may differ
 * between the languages, but the placeholder names may not, since one call serves both.
 */
export const scalesSettingsTxt = createTxt({
  ru: {
    'select-vendor-content.massa-k-vendor-label': 'Масса-К',
    'select-vendor-content.connect-vendor-button-alt-text': 'Подключить весы {label}',
    'connect-test-driver.test-scales-driver-button': 'Тестовые весы',
    'select-type-connect-content.usb-connection-alt-text': 'Разъём USB',
    'scales-settings.usb-connection-step-1': 'Включите весы и подключите их к компьютеру по USB.',
    'connect-content.port-type-hint': 'Если не знаете порт, оставьте поле пустым: касса проверит все.',
    'scales-settings.port-label': 'Порт',
    'connect-content.find-button': 'Найти весы',
    'connect-content.alert-error-image-alt': 'Ошибка',
    'scales-settings.searching-message': 'Ищем весы',

    'scales-settings.description': 'Касса сама возьмёт вес товара, который продаётся на вес.',
    'scales-settings.windows-only': 'Весы Масса-К работают с кассой только в Windows.',
    'scales-settings.connect-button': 'Подключить весы',
    'scales-settings.disconnect-button': 'Отключить',
    'scales-settings.modal-title': 'Подключение весов',
    'scales-settings.connected': '{name}, порт {port}',
  },
  uz: {
    'select-vendor-content.massa-k-vendor-label': 'Massa-K',
    'select-vendor-content.connect-vendor-button-alt-text': '{label} tarozisini ulash',
    'connect-test-driver.test-scales-driver-button': 'Sinov tarozisi',
    'select-type-connect-content.usb-connection-alt-text': 'USB ulagichi',
    'scales-settings.usb-connection-step-1': 'Tarozini yoqing va USB orqali kompyuterga ulang.',
    'connect-content.port-type-hint':
      'Portni bilmasangiz, maydonni boʻsh qoldiring: kassa barcha portlarni tekshiradi.',
    'scales-settings.port-label': 'Port',
    'connect-content.find-button': 'Tarozini topish',
    'connect-content.alert-error-image-alt': 'Xato',
    'scales-settings.searching-message': 'Tarozi qidirilmoqda',

    'scales-settings.description': 'Vazn boʻyicha sotiladigan tovarning vaznini kassa oʻzi oladi.',
    'scales-settings.windows-only': 'Massa-K tarozilari kassa bilan faqat Windows tizimida ishlaydi.',
    'scales-settings.connect-button': 'Tarozini ulash',
    'scales-settings.disconnect-button': 'Uzish',
    'scales-settings.modal-title': 'Tarozini ulash',
    'scales-settings.connected': '{name}, {port} porti',
  },
});

/** What the sales application says of scales, too. */
export const salesCoreSharedTxt = createTxt({
  ru: { 'scales.title': 'Весы' },
  uz: { 'scales.title': 'Tarozi' },
});
