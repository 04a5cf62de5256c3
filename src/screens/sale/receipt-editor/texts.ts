/*
 * Holds the wording of the position editor in Russian and Uzbek, under keys grouped by the part
 * that shows them. The session takes its fallback messages from here, 'editor.save-failed' and
 * 'editor.delete-failed', when a failure brings no words of its own for the cashier.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same keys, and each text has the same placeholders in braces; a key or
 * placeholder changed in one has to be changed in the other and at its callers. Placeholders stand
 * inside whole phrases because the word order differs: 'Цена за {value}' puts the value last,
 * '{value} narxi' puts it first. The percent sign in 'pricing.discount-exceeds-limit' belongs to
 * the text, so {max} takes the bare number: 15 reads as 15%. The adding and editing of a position
 * have separate titles, buttons and aria labels, so a change of wording often concerns a pair of
 * keys.
 */
export const receiptEditorTxt = createTxt({
  ru: {
    'editor.add-title': 'Добавить в чек',
    'editor.edit-title': 'Изменить позицию',
    'editor.close-add-aria-label': 'Закрыть без добавления',
    'editor.close-edit-aria-label': 'Закрыть без изменений',
    'editor.add-slots-aria-label': 'Добавляемый товар',
    'editor.edit-slots-aria-label': 'Изменяемая позиция',
    'editor.add-button': 'Добавить',
    'editor.save-button': 'Сохранить',
    'editor.delete-button': 'Удалить из чека',
    'editor.pending': 'Сохраняем…',
    'editor.in-add-window-aria-label': '{label}: добавление товара',
    'editor.in-edit-window-aria-label': '{label}: изменение позиции',
    'editor.save-failed': 'Не удалось сохранить позицию. Попробуйте ещё раз.',
    'editor.delete-failed': 'Не удалось удалить позицию. Попробуйте ещё раз.',

    'quantity.label': 'Количество',
    'quantity.label-with-unit': 'Количество, {unit}',
    'quantity.exceeds-available': 'Доступно не больше {max}',
    'quantity.must-be-greater-than-zero': 'Количество должно быть больше нуля',

    'description.code': 'Код {code}',
    'description.article': 'Артикул {article}',
    'description.stock': 'Останется',
    'description.price': 'Цена',

    'pricing.discount-corrected': 'Скидка больше суммы позиции и уменьшена на {delta}',
    'pricing.price-invalid': 'Такую цену указать нельзя',
    'pricing.discount-exceeds-sum': 'Скидка не может быть больше суммы позиции',
    'pricing.discount-exceeds-limit': 'Скидка не может быть больше {max}%',

    'price-discount-total.price-label': 'Цена',
    'price-discount-total.price-per-unit': 'Цена за {value}',
    'price-discount-total.total-label': 'Сумма',
  },
  uz: {
    'editor.add-title': 'Chekka qoʻshish',
    'editor.edit-title': 'Pozitsiyani oʻzgartirish',
    'editor.close-add-aria-label': 'Qoʻshmasdan yopish',
    'editor.close-edit-aria-label': 'Oʻzgartirmasdan yopish',
    'editor.add-slots-aria-label': 'Qoʻshilayotgan tovar',
    'editor.edit-slots-aria-label': 'Oʻzgartirilayotgan pozitsiya',
    'editor.add-button': 'Qoʻshish',
    'editor.save-button': 'Saqlash',
    'editor.delete-button': 'Chekdan oʻchirish',
    'editor.pending': 'Saqlanmoqda…',
    'editor.in-add-window-aria-label': '{label}: tovar qoʻshish',
    'editor.in-edit-window-aria-label': '{label}: pozitsiyani oʻzgartirish',
    'editor.save-failed': 'Pozitsiyani saqlab boʻlmadi. Yana urinib koʻring.',
    'editor.delete-failed': 'Pozitsiyani oʻchirib boʻlmadi. Yana urinib koʻring.',

    'quantity.label': 'Miqdor',
    'quantity.label-with-unit': 'Miqdor, {unit}',
    'quantity.exceeds-available': 'Koʻpi bilan {max} mavjud',
    'quantity.must-be-greater-than-zero': 'Miqdor noldan katta boʻlishi kerak',

    'description.code': 'Kod {code}',
    'description.article': 'Artikul {article}',
    'description.stock': 'Qoladi',
    'description.price': 'Narx',

    'pricing.discount-corrected': 'Chegirma pozitsiya summasidan katta edi va {delta} ga kamaytirildi',
    'pricing.price-invalid': 'Bunday narxni kiritib boʻlmaydi',
    'pricing.discount-exceeds-sum': 'Chegirma pozitsiya summasidan oshmasligi kerak',
    'pricing.discount-exceeds-limit': 'Chegirma {max}% dan oshmasligi kerak',

    'price-discount-total.price-label': 'Narx',
    'price-discount-total.price-per-unit': '{value} narxi',
    'price-discount-total.total-label': 'Summa',
  },
});
