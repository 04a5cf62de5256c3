/*
 * Holds the Russian and Uzbek wording of the marking screens behind one lookup by key. The
 * settings page takes its title and notice from here, and the validation queue the description
 * that it gives to a product without a code.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same keys, so a new key belongs in both. `{orderQuantity}` is a
 * placeholder and has to keep its name in a translation; the space in front of that text is part
 * of it and parts it from what it follows.
 */
export const marksTxt = createTxt({
  ru: {
    'validation-queue.skipable-code-description': 'Товар без кода маркировки, проверка не нужна',
    'settings.title': 'Маркировка',
    'settings.no-register': 'Сначала подключите ККТ: без неё касса не обращается к локальному модулю.',

    'marks-editor.marking-codes-label': 'Коды маркировки:',
    'marks-editor.order-quantity': ' из {orderQuantity}',
    'marks-editor.hint': 'Отсканируйте код на упаковке',
    'marks-editor.delete': 'Убрать код',
    'marks-editor.listed': 'Этот код отмечен в списке. Enter уберёт его из чека.',
    'marks-table.code': 'Код',
    'marks-table.status': 'Проверка',
    'otp-counter.label-items-from-pack': 'Продать из упаковки',
    'otp-counter.of-label': 'из',
    'otp-counter.minus': 'Меньше',
    'otp-counter.plus': 'Больше',
  },
  uz: {
    'validation-queue.skipable-code-description': 'Markirovka kodisiz tovar, tekshirish shart emas',
    'settings.title': 'Markirovka',
    'settings.no-register': 'Avval KKTni ulang: usiz kassa lokal modulga murojaat qilmaydi.',

    'marks-editor.marking-codes-label': 'Markirovka kodlari:',
    'marks-editor.order-quantity': ' / {orderQuantity}',
    'marks-editor.hint': 'Qadoqdagi kodni skanerlang',
    'marks-editor.delete': 'Kodni olib tashlash',
    'marks-editor.listed': 'Bu kod roʻyxatda belgilandi. Enter uni chekdan olib tashlaydi.',
    'marks-table.code': 'Kod',
    'marks-table.status': 'Tekshiruv',
    'otp-counter.label-items-from-pack': 'Qadoqdan sotish',
    'otp-counter.of-label': '/',
    'otp-counter.minus': 'Kamroq',
    'otp-counter.plus': 'Koʻproq',
  },
});
