/*
 * Keeps the messages of the marks checks in Russian and Uzbek under shared keys. The text for a
 * wholly failed check is looked up once, as the module loads.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Keys and the {formattedPrice} placeholder must match in both languages, since the price rule
 * fills it by name.
 */
export const marksCheckTxt = createTxt({
  ru: {
    'marks-check.price-below-minimum-error':
      'Цена ниже минимальной цены {formattedPrice}, установленной в системе маркировки',
    'marks-check-status.error-unknown': 'Не удалось проверить код маркировки',
    'vr-piot-client.initialization-error': 'Проверка кодов маркировки не настроена. Перезапустите приложение.',
  },
  uz: {
    'marks-check.price-below-minimum-error':
      'Narx markirovka tizimida belgilangan eng past narx {formattedPrice} dan past',
    'marks-check-status.error-unknown': 'Markirovka kodini tekshirib boʻlmadi',
    'vr-piot-client.initialization-error':
      'Markirovka kodlarini tekshirish sozlanmagan. Ilovani qayta ishga tushiring.',
  },
});

/** Of a check that failed as a whole. */
export const UNKNOWN_STATUS_ERROR = marksCheckTxt('marks-check-status.error-unknown');
