/*
 * Makes orderTxt, which gives the orders screen and the order window their texts by key, in
 * Russian or Uzbek. Both languages hold the same keys, so a new text has to be added to both.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * A name in braces is filled from the second argument: order-dialog.title with the name "00123"
 * gives "Заказ 00123" in Russian and "00123-buyurtma" in Uzbek. The place of the number belongs to
 * the text, so callers should pass it and not join strings themselves.
 */
export const orderTxt = createTxt({
  ru: {
    'orders.screen-title': 'Заказы покупателей',
    'orders-ui.connection-error-local-storage-selection':
      'Нет связи с сервисом. Показаны заказы, которые касса уже знает.',
    'orders-ui.search-placeholder': 'Номер заказа или покупатель',
    'orders-ui.no-orders': 'Заказов нет',
    'orders-ui.nothing-found': 'Такого заказа нет',
    'orders-ui.nothing-found-hint': 'Проверьте номер или имя покупателя.',
    'orders-ui.number': 'Заказ',
    'orders-ui.state': 'Состояние',
    'orders-ui.counterparty': 'Покупатель',
    'orders-ui.sum': 'Сумма',
    'order-dialog.title': 'Заказ {name}',
    'order-dialog.sum': 'Сумма заказа',
    'order-dialog.prepaid': 'Предоплата',
    'order-dialog.to-pay': 'Осталось оплатить',
  },
  uz: {
    'orders.screen-title': 'Xaridorlar buyurtmalari',
    'orders-ui.connection-error-local-storage-selection':
      'Xizmat bilan aloqa yoʻq. Kassaga maʼlum boʻlgan buyurtmalar koʻrsatilgan.',
    'orders-ui.search-placeholder': 'Buyurtma raqami yoki xaridor',
    'orders-ui.no-orders': 'Buyurtma yoʻq',
    'orders-ui.nothing-found': 'Bunday buyurtma yoʻq',
    'orders-ui.nothing-found-hint': 'Raqamni yoki xaridor ismini tekshiring.',
    'orders-ui.number': 'Buyurtma',
    'orders-ui.state': 'Holati',
    'orders-ui.counterparty': 'Xaridor',
    'orders-ui.sum': 'Summa',
    'order-dialog.title': '{name}-buyurtma',
    'order-dialog.sum': 'Buyurtma summasi',
    'order-dialog.prepaid': 'Oldindan toʻlangan',
    'order-dialog.to-pay': 'Toʻlash kerak',
  },
});
