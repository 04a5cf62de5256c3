import { createTxt } from '#shared/texts/texts.ts';

export const marksTxt = createTxt({
  ru: {
    'validation-queue.skipable-code-description': 'Товар без кода маркировки, проверка не нужна',
    'settings.title': 'Маркировка',
  },
  uz: {
    'validation-queue.skipable-code-description': 'Markirovka kodisiz tovar, tekshirish shart emas',
    'settings.title': 'Markirovka',
  },
});
