/*
 * Holds the words of the sign-in screens in Russian and Uzbek, looked up by key through
 * `loginTxt`. Both languages have the same keys, so a new one goes into both.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * The model reads the two empty-field errors once, as it loads. The browser test finds labels and
 * errors by the Russian words.
 */
export const loginTxt = createTxt({
  ru: {
    'login.title': 'Вход в кассу',
    'login.relogin-title': 'Войдите снова',
    'login.new-shop': 'Ещё нет магазина?',
    'login.register': 'Зарегистрируйтесь',
    'login.empty-username-error': 'Введите имя пользователя',
    'login.empty-password-error': 'Введите пароль',
    'login-modal-form.login-label': 'Имя пользователя',
    'login-modal-form.password-label': 'Пароль',
    'login-modal-form.submit-button': 'Войти',
    'login-modal-form.cancel-button': 'Отмена',
  },
  uz: {
    'login.title': 'Kassaga kirish',
    'login.relogin-title': 'Qayta kiring',
    'login.new-shop': 'Hali doʻkon yoʻqmi?',
    'login.register': 'Roʻyxatdan oʻting',
    'login.empty-username-error': 'Foydalanuvchi nomini kiriting',
    'login.empty-password-error': 'Parolni kiriting',
    'login-modal-form.login-label': 'Foydalanuvchi nomi',
    'login-modal-form.password-label': 'Parol',
    'login-modal-form.submit-button': 'Kirish',
    'login-modal-form.cancel-button': 'Bekor qilish',
  },
});
