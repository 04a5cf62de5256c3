/*
 * Supplies the Russian and Uzbek wording for adding weighed and marked goods: labels, buttons, the
 * weight unit, and the request to type the weight in when the scales stay silent.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same thirteen keys, so a key added to one belongs in the other too. The
 * part before the dot separates the places of use: the three add buttons share a word today but
 * can change apart. `{code}` is a placeholder and must be spelled alike in both languages.
 */
export const addAssortmentTxt = createTxt({
  ru: {
    'add-weight-assortment.price-label': 'Цена',
    'add-weight-assortment.product-weight-label': 'Вес',
    'add-weight-assortment.reweigh-button': 'Взвесить снова',
    'add-weight-assortment.silent-scales': 'Весы не отвечают: введите вес.',
    'add-weight-assortment.add-button': 'Добавить',
    'add-marked-assortment.remaining-label': 'Останется',
    'add-marked-assortment.add-button': 'Добавить',
    'add-marked-weight-assortment.add-button': 'Добавить',
    'add-assortment.code': 'Код {code}',
    'add-assortment.total-label': 'Сумма',
    'input-weight.quantity-label': 'Количество',
    'input-weight.kilogram-unit': 'кг',
    'small-cart-element.stock-label': 'Останется',
  },
  uz: {
    'add-weight-assortment.price-label': 'Narx',
    'add-weight-assortment.product-weight-label': 'Ogʻirlik',
    'add-weight-assortment.reweigh-button': 'Qayta tortish',
    'add-weight-assortment.silent-scales': 'Tarozi javob bermayapti: ogʻirlikni kiriting.',
    'add-weight-assortment.add-button': 'Qoʻshish',
    'add-marked-assortment.remaining-label': 'Qoladi',
    'add-marked-assortment.add-button': 'Qoʻshish',
    'add-marked-weight-assortment.add-button': 'Qoʻshish',
    'add-assortment.code': 'Kod {code}',
    'add-assortment.total-label': 'Summa',
    'input-weight.quantity-label': 'Miqdor',
    'input-weight.kilogram-unit': 'kg',
    'small-cart-element.stock-label': 'Qoladi',
  },
});
