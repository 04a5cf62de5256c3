/*
 * Holds the state of the sign-in form and sends it, for both the first sign-in and the repeated
 * one. A submit event is checked against `$validation`; the outcome goes to `$error`, and a valid
 * form goes on to its effect, whose result feeds `$error`, `$success`, `$loginData` and
 * `$currentUser`. The stores are shared by whatever form is shown, so `unmount` has to fire
 * between two uses. The handlers of both effects must be set before the first submit.
 */
import { combine, createEffect, createEvent, createStore, type Effect, type Event, sample } from 'effector';
import type { ChangeEvent, FormEvent } from 'react';
import type { ServiceStore } from '#api/contract.ts';
import { loginTxt } from './texts.ts';

export type Credentials = { username: string; password: string };
/** The stores that the user may enter, in the service's order. */
export type LoginData = ServiceStore[];

export const VALIDATION_ERRORS = {
  emptyUsername: loginTxt('login.empty-username-error'),
  emptyPassword: loginTxt('login.empty-password-error'),
};
/** The remembered user in the page's local storage. */
export const CURRENT_USER = 'currentUser';

export const login = createEvent<FormEvent>();
export const relogin = createEvent<FormEvent>();
/**
 * Sets the name from code, such as a sample or the remembered user, and leaves `$error` as it is.
 */
export const changeUsername = createEvent<string>();
export const changePassword = createEvent<string>();
/**
 * Sets the name as typed: it is passed on to `changeUsername` and also drops an empty-field error.
 */
export const changeUsernameInput = createEvent<string>();
export const changePasswordInput = createEvent<string>();
export const changeUsernameInputOld = createEvent<ChangeEvent<HTMLInputElement>>();
export const changePasswordInputOld = createEvent<ChangeEvent<HTMLInputElement>>();
export const setError = createEvent<string>();
/**
 * Empties the fields, `$error` and `$success`. The sign-in page fires it for its cancel button
 * too.
 */
export const unmount = createEvent();
/** The sales core gives both their handlers. */
export const loginFx = createEffect<Credentials, LoginData>();
export const reloginFx = createEffect<Credentials, void>();

export const $username = createStore('')
  .on(changeUsername, (_, text) => text)
  .reset(unmount);
export const $password = createStore('')
  .on(changePassword, (_, text) => text)
  .reset(unmount);
export const $loading = combine(loginFx.pending, reloginFx.pending, (isLogin, isRelogin) => isLogin || isRelogin);
export const $success = createStore(false)
  .on([loginFx.done, reloginFx.done], () => true)
  .reset(unmount);
/**
 * Typing drops only the two empty-field errors, recognised by their text; a refusal by the service
 * stays readable while the password is typed anew.
 */
export const $error = createStore<string | Error | null>(null)
  .on([loginFx.failData, reloginFx.failData], (_, failure) => failure)
  .on(setError, (_, text) => text)
  .on([changeUsernameInput, changePasswordInput], (error) =>
    error === VALIDATION_ERRORS.emptyUsername || error === VALIDATION_ERRORS.emptyPassword ? null : error,
  )
  .reset(unmount);
/**
 * Not reset by `unmount`, so the stores remain known after the form has gone.
 */
export const $loginData = createStore<LoginData | null>(null).on(loginFx.doneData, (_, stores) => stores);
/**
 * Takes the name from what was sent and not from `$username`, which may have been changed or
 * emptied before the answer came.
 */
export const $currentUser = createStore('').on(
  [loginFx.done, reloginFx.done],
  (_, { params }: { params: Credentials }) => params.username,
);

/**
 * Gives the first empty field's error, or the empty text for a valid form: `demo` without a
 * password gives `emptyPassword`.
 */
export const $validation = combine($username, $password, (username, password) => {
  if (username === '') return VALIDATION_ERRORS.emptyUsername;
  return password === '' ? VALIDATION_ERRORS.emptyPassword : '';
});
/** A password that nobody has refused yet, or which is being checked. */
const $isFilling = combine(
  $loading,
  $password,
  $error,
  (loading, password, error) => loading || (password !== '' && !error),
);
/**
 * Reads the state at the moment of the call, for code that doesn't subscribe to the store.
 */
export const isBeingFilledIn = () => $isFilling.getState();
export const $form = combine({ username: $username, password: $password, isValid: $validation.map((text) => !text) });

sample({ clock: changeUsernameInput, target: changeUsername });
sample({ clock: changePasswordInput, target: changePassword });
sample({ clock: changeUsernameInputOld, fn: ({ target }) => target.value, target: changeUsername });
sample({ clock: changePasswordInputOld, fn: ({ target }) => target.value, target: changePassword });

/** Sends a form that is filled in; the first empty field is told in place of it. */
function submitTo<Answer>(submit: Event<FormEvent>, target: Effect<Credentials, Answer>) {
  // Without this the browser would submit the form itself and load the page anew.
  submit.watch((event) => event.preventDefault());
  // Runs for a valid form as well: the empty text then clears the last refusal before the new
  // attempt.
  sample({ clock: submit, source: $validation, target: setError });
  sample({
    clock: sample({ clock: submit, source: $form }),
    // The fields and their validity are read together at the submit, so what passes the check is
    // exactly what is sent.
    filter: ({ isValid }) => isValid,
    fn: ({ username, password }): Credentials => ({ username, password }),
    target,
  });
}
submitTo(login, loginFx);
submitTo(relogin, reloginFx);

// `updates` leaves out the initial empty name, so loading the module doesn't wipe the remembered
// user. Signing in again under the same name changes nothing and writes nothing.
$currentUser.updates.watch((username) => localStorage.setItem(CURRENT_USER, username));
