/*
 * Holds the words of the customer's screen in Russian and Uzbek, under the same keys in both.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * The Russian count picks its form by plural rules: 1 товар, 3 товара, 5 товаров, and 21 товар
 * again. Uzbek keeps one form after a number.
 */
export const customerTxt = createTxt({
  ru: {
    'start.welcome': 'Добро пожаловать!',
    'start.qr-pay': 'У нас можно заплатить по QR-коду',
    'receipt.total': 'Итого',
    'receipt.discount': 'Скидка на чек',
    'receipt.positions': '{count, plural, one {# товар} few {# товара} many {# товаров} other {# товара}}',
    'result.success': 'Спасибо за покупку!',
    'result.error': 'Оплата не прошла',
    'result.ask-cashier': 'Кассир поможет заплатить иначе',
  },
  uz: {
    'start.welcome': 'Xush kelibsiz!',
    'start.qr-pay': 'Bizda QR-kod orqali toʻlash mumkin',
    'receipt.total': 'Jami',
    'receipt.discount': 'Chekka chegirma',
    'receipt.positions': '{count} ta mahsulot',
    'result.success': 'Xaridingiz uchun rahmat!',
    'result.error': 'Toʻlov oʻtmadi',
    'result.ask-cashier': 'Kassir boshqacha toʻlashga yordam beradi',
  },
});
