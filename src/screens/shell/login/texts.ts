import { createTxt } from '#shared/texts/texts.ts';

export const loginTxt = createTxt({
  ru: {
    'login.title': 'Вход в кассу',
    'login.relogin-title': 'Войдите снова',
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
    'login.empty-username-error': 'Foydalanuvchi nomini kiriting',
    'login.empty-password-error': 'Parolni kiriting',
    'login-modal-form.login-label': 'Foydalanuvchi nomi',
    'login-modal-form.password-label': 'Parol',
    'login-modal-form.submit-button': 'Kirish',
    'login-modal-form.cancel-button': 'Bekor qilish',
  },
});
