/*
 * Holds the controls' own wording in Russian and Uzbek and builds one lookup function from both
 * tables. A control calls it with a key, as in sharedUiTxt('close-button.label'). A key starts
 * with the name of the control, followed by the text's role in it.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * This table defines the set of keys, so a new text starts here. The {limit} marker in two of the
 * texts must keep its spelling in every language.
 */
const ru = {
  'copy-to-clipboard-button.label': 'Скопировать',
  'copy-to-clipboard-button.success': 'Скопировано',
  'copy-to-clipboard-button.error': 'Не удалось скопировать. Выделите текст и нажмите Ctrl+C',
  'countdown.timer-aria-label': 'Осталось секунд',
  'loader.loading-indicator': 'Загрузка',
  'alert.title-warning': 'Внимание',
  'alert.title-error': 'Ошибка',
  'alert.title-success': 'Готово',
  'alert.title-info': 'Информация',
  'close-button.label': 'Закрыть',
  'back-button.label': 'Назад',
  'modal.cancel': 'Отмена',
  'action-menu.label': 'Действия',
  'input.clear': 'Очистить',
  'number-input.decrement': 'Уменьшить',
  'number-input.increment': 'Увеличить',
  'number-input.most': 'Не больше {limit}',
  'number-input.least': 'Не меньше {limit}',
  'pager.backward': 'Предыдущая страница',
  'pager.forward': 'Следующая страница',
  'select.empty': 'Ничего не найдено',
};

/**
 * The type demands exactly the keys of the Russian table: a missing or an extra one does not
 * compile. The texts are plain strings to the compiler, so a lost {limit} would go unnoticed. The
 * spelling uses ʻ as in "Koʻpi" and ʼ as in "Maʼlumot", not the straight apostrophe, which would
 * end the string literal.
 */
const uz: Record<keyof typeof ru, string> = {
  'copy-to-clipboard-button.label': 'Nusxa olish',
  'copy-to-clipboard-button.success': 'Nusxa olindi',
  'copy-to-clipboard-button.error': 'Nusxa olib boʻlmadi. Matnni belgilab, Ctrl+C tugmalarini bosing',
  'countdown.timer-aria-label': 'Qolgan soniyalar',
  'loader.loading-indicator': 'Yuklanmoqda',
  'alert.title-warning': 'Diqqat',
  'alert.title-error': 'Xatolik',
  'alert.title-success': 'Tayyor',
  'alert.title-info': 'Maʼlumot',
  'close-button.label': 'Yopish',
  'back-button.label': 'Orqaga',
  'modal.cancel': 'Bekor qilish',
  'action-menu.label': 'Amallar',
  'input.clear': 'Tozalash',
  'number-input.decrement': 'Kamaytirish',
  'number-input.increment': 'Koʻpaytirish',
  'number-input.most': 'Koʻpi bilan {limit}',
  'number-input.least': 'Kamida {limit}',
  'pager.backward': 'Oldingi sahifa',
  'pager.forward': 'Keyingi sahifa',
  'select.empty': 'Hech narsa topilmadi',
};

/** The controls' own texts. */
export const sharedUiTxt = createTxt({ ru, uz });
