/*
 * Names price and stock for a small cart element in both languages.
 */
import { createTxt } from './texts.ts';

export const widgetTxt = createTxt({
  ru: { 'small-cart-element.price-label': 'Цена', 'small-cart-element.stock': 'Остаток' },
  uz: { 'small-cart-element.price-label': 'Narx', 'small-cart-element.stock': 'Qoldiq' },
});
