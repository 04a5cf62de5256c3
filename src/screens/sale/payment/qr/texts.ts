/*
 * Holds the wording of the QR payment screen in Russian and Uzbek, looked up by key through
 * qrPaymentTxt. Besides labels it has messages for a code whose payment is uncertain, where the
 * cashier must not simply take the money another way.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same keys, and a key added to one belongs in the other. {sum} and
 * {reason} are places for values and must keep their spelling in each translation. Two failures
 * are kept apart: 'qr.no-code-error' means that no code came, 'qr.error' that a code exists but
 * its payment is unknown.
 */
export const qrPaymentTxt = createTxt({
  ru: {
    'qr.title': 'Оплата по QR-коду',
    'qr.waiting-for-code': 'Запрашиваем код у банка',
    'qr.waiting-for-payment': 'Ждём оплату',
    'qr.scan': 'Покупатель сканирует код камерой телефона',
    'qr.success': 'Оплачено',
    'qr.rejected': 'Банк отклонил оплату',
    'qr.error': 'Не удалось узнать, оплачен ли код',
    'qr.no-code-error': 'Код не получен',
    'qr.image-error': 'Код не удалось нарисовать здесь. Покупатель может отсканировать его на своём экране.',
    'qr.repeat': 'Новый код',
    'qr.print': 'Напечатать код',
    'qr.print-error': 'Код не напечатан: {reason}',
    'qr.maybe-paid':
      'QR-код на {sum} не удалось отменить: покупатель ещё может его оплатить. Проверьте оплату, прежде чем брать деньги другим способом.',
    'qr.seen-paid':
      'За товары на {sum} заплатили по QR-коду, но банк ещё не ответил. Касса запишет продажу сама, когда узнает об оплате.',
    'qr.sold': 'Продажа на {sum} по QR-коду записана: банк подтвердил оплату.',
  },
  uz: {
    'qr.title': 'QR-kod orqali toʻlov',
    'qr.waiting-for-code': 'Bankdan kod soʻralmoqda',
    'qr.waiting-for-payment': 'Toʻlov kutilmoqda',
    'qr.scan': 'Xaridor kodni telefon kamerasi bilan skanerlaydi',
    'qr.success': 'Toʻlandi',
    'qr.rejected': 'Bank toʻlovni rad etdi',
    'qr.error': 'Kod toʻlangan-toʻlanmagani nomaʼlum',
    'qr.no-code-error': 'Kod olinmadi',
    'qr.image-error': 'Kodni bu yerda chizib boʻlmadi. Xaridor uni oʻz ekranida skanerlashi mumkin.',
    'qr.repeat': 'Yangi kod',
    'qr.print': 'Kodni chop etish',
    'qr.print-error': 'Kod chop etilmadi: {reason}',
    'qr.maybe-paid':
      '{sum} summadagi QR-kodni bekor qilib boʻlmadi: xaridor uni hali toʻlashi mumkin. Pulni boshqa usulda olishdan oldin toʻlovni tekshiring.',
    'qr.seen-paid':
      '{sum} summadagi tovarlar uchun QR-kod orqali toʻlandi, lekin bank hali javob bermadi. Kassa toʻlovni bilgach, savdoni oʻzi yozadi.',
    'qr.sold': 'QR-kod orqali {sum} savdo yozildi: bank toʻlovni tasdiqladi.',
  },
});
