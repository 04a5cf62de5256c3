import { createTxt } from './texts.ts';

/** What is said of a customer wherever his card is filled in. */
export const entitiesTxt = createTxt({
  ru: {
    'counterparty-form.sex-option-male': 'Мужской',
    'counterparty-form.female-option-label': 'Женский',
    'counterparty-schema.phone-format-error': 'Проверьте номер: в нём должно быть хотя бы 5 цифр',
    'counterparty-schema.identity-required-error': 'Укажите имя, телефон, карту или почту',
  },
  uz: {
    'counterparty-form.sex-option-male': 'Erkak',
    'counterparty-form.female-option-label': 'Ayol',
    'counterparty-schema.phone-format-error': 'Raqamni tekshiring: unda kamida 5 ta raqam boʻlishi kerak',
    'counterparty-schema.identity-required-error': 'Ism, telefon, karta yoki pochtani kiriting',
  },
});
