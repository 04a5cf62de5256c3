export { errorText } from './error-text.ts';
export { Login } from './Login.tsx';
export { type Credentials, type LoginData, loginFx, reloginFx } from './model.ts';
export { Preloader as ui } from './Preloader.tsx';
export { Relogin } from './Relogin.tsx';
export { loginTxt } from './texts.ts';
