export { errorText } from './error-text.ts';
export { Login } from './Login.tsx';
export { $currentUser, $loginData, type Credentials, type LoginData, loginFx, reloginFx } from './model.ts';
export { Preloader as ui } from './Preloader.tsx';
