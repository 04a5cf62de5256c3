import { createTxt } from './texts.ts';

/** Words that many screens share. */
export const commonTxt = createTxt({
  ru: {
    'common.ok': 'Понятно',
    'common.yes': 'Да',
    'common.no': 'Нет',
    'common.cancel': 'Отмена',
    'common.close': 'Закрыть',
    'common.back': 'Назад',
    'common.save': 'Сохранить',
    'common.continue': 'Продолжить',
    'common.retry': 'Повторить',
    'common.error': 'Ошибка',
  },
  uz: {
    'common.ok': 'Tushunarli',
    'common.yes': 'Ha',
    'common.no': 'Yoʻq',
    'common.cancel': 'Bekor qilish',
    'common.close': 'Yopish',
    'common.back': 'Orqaga',
    'common.save': 'Saqlash',
    'common.continue': 'Davom etish',
    'common.retry': 'Takrorlash',
    'common.error': 'Xato',
  },
});
