/*
 * Keeps the labels of the customer order's buttons in Russian and Uzbek, under the same keys in
 * both.
 */
import { createTxt } from '#shared/texts/texts.ts';

export const customerOrderTxt = createTxt({
  ru: {
    'customer-order-buttons.main-operation-text': 'Внести предоплату',
    'customer-order-buttons.create-sale-button': 'Продать',
  },
  uz: {
    'customer-order-buttons.main-operation-text': 'Oldindan toʻlov kiritish',
    'customer-order-buttons.create-sale-button': 'Sotish',
  },
});
