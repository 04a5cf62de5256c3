/*
 * Keeps the words of the buyer's creation window and of the buyer search, in Russian and Uzbek.
 * Both languages of a table carry the same keys, so a key added to one belongs in the other too.
 * Names in braces, such as {name} and {reason}, are places for values and must be spelled alike in
 * both languages, while the words around them may change order.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Keys here carry the window's name as a prefix, unlike the short ones of the search below.
 */
export const createCounterpartyModalTxt = createTxt({
  ru: {
    'create-counterparty-modal.new-buyer': 'Новый покупатель',
    'create-counterparty-modal.save-button': 'Сохранить',
    'create-counterparty-modal.save-error': 'Покупатель не сохранён. Проверьте данные и повторите.',
  },
  uz: {
    'create-counterparty-modal.new-buyer': 'Yangi xaridor',
    'create-counterparty-modal.save-button': 'Saqlash',
    'create-counterparty-modal.save-error': 'Xaridor saqlanmadi. Maʼlumotlarni tekshirib, qaytadan urining.',
  },
});

/** The search for a buyer, beside the titles of its columns. */
export const buyerSearchTxt = createTxt({
  ru: {
    title: 'Покупатель',
    placeholder: 'Часть телефона, имя или номер карты',
    create: 'Новый покупатель',
    clear: 'Без покупателя',
    chosen: 'В чеке: {name}',
    offline: 'Нет связи с сервисом. Ищем среди покупателей, которых касса помнит.',
    'not-found': 'Никого не нашли. Enter — создать покупателя.',
    failed: 'Поиск не удался: {reason}',
    'pay-off-debt': 'Погасить долг',
    'debts-elsewhere': 'Долги здесь не погашают: оплату записывают в личном кабинете сервиса.',
  },
  uz: {
    title: 'Xaridor',
    placeholder: 'Telefonning bir qismi, ism yoki karta raqami',
    create: 'Yangi xaridor',
    clear: 'Xaridorsiz',
    chosen: 'Chekda: {name}',
    offline: 'Xizmat bilan aloqa yoʻq. Kassa eslab qolgan xaridorlar orasidan qidirilmoqda.',
    'not-found': 'Hech kim topilmadi. Enter — xaridor yaratish.',
    failed: 'Qidiruv amalga oshmadi: {reason}',
    'pay-off-debt': 'Qarzni toʻlash',
    'debts-elsewhere': 'Qarzlar bu yerda toʻlanmaydi: toʻlov xizmatning shaxsiy kabinetida yoziladi.',
  },
});
