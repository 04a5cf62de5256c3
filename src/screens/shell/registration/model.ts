/*
 * Keeps the state of the registration form and decides when it may be sent. The change events fill
 * the stores, from which the validity is derived continuously but shown only on submit: then the
 * results are copied to the visible errors, and the form goes to the register effect if all is
 * valid. Success empties every store, while a refusal leaves the fields as typed.
 */
import { combine, createEffect, createEvent, createStore, sample } from 'effector';
import type { FormEvent } from 'react';
import { validateEmail, validatePhone } from '#shared/utils/validators.ts';
import { DEFAULT_COUNTRY, requiresExplicitConsent } from './countries.ts';

export type RegistrationForm = { email: string; phone: string; country: string };
/** Keys of the registration's texts. */
type Errors = { email: 'validation.email-error' | null; phone: 'validation.phone-error' | null };

export const submit = createEvent<FormEvent>();
/**
 * Takes a part of the errors: fields not named keep what they have.
 */
export const setErrors = createEvent<Partial<Errors>>();
export const changeEmail = createEvent<string>();
export const changeEmailInput = createEvent<string>();
export const changePhone = createEvent<string>();
export const changePhoneInput = createEvent<string>();
export const changeCountry = createEvent<string>();
export const changeConsent = createEvent<boolean>();
export const resetEmailError = createEvent();
export const resetPhoneError = createEvent();
/** The sales core gives its handler. */
export const register = createEffect<RegistrationForm, void>();

const NO_ERRORS: Errors = { email: null, phone: null };

export const $email = createStore('')
  .on(changeEmail, (_, text) => text)
  .reset(register.done);
export const $phone = createStore('')
  .on(changePhone, (_, text) => text)
  .reset(register.done);
export const $country = createStore(DEFAULT_COUNTRY)
  .on(changeCountry, (_, code) => code)
  .reset(register.done);
/**
 * A change of country does not touch the consent: ticked for RU, it is still ticked after a switch
 * to KZ and back.
 */
export const $consent = createStore(false)
  .on(changeConsent, (_, isGiven) => isGiven)
  .reset(register.done);
export const $errors = createStore(NO_ERRORS)
  .on(setErrors, (errors, changed) => ({ ...errors, ...changed }))
  .on(resetEmailError, (errors) => ({ ...errors, email: null }))
  .on(resetPhoneError, (errors) => ({ ...errors, phone: null }))
  .reset(register.done);
export const $loading = register.pending;

/**
 * Spaces at the ends are ignored only for the check; the store and the sent form keep the text as
 * typed.
 */
export const $emailValidation = $email.map((email) =>
  validateEmail(email.trim()) === null ? null : ('validation.email-error' as const),
);
/**
 * The phone is optional, but only when truly empty: '' passes, while a single space is checked and
 * refused.
 */
export const $phoneValidation = $phone.map((phone) =>
  phone === '' || validatePhone(phone.trim()) === null ? null : ('validation.phone-error' as const),
);
export const $consentMissing = combine(
  $country,
  $consent,
  (country, consent) => requiresExplicitConsent(country) && !consent,
);
export const $validation = combine({ email: $emailValidation, phone: $phoneValidation });
export const $form = combine({ email: $email, phone: $phone, country: $country });
/**
 * Takes the derived validity, not the visible $errors, so the decision does not depend on whether
 * the errors were shown yet.
 */
export const $isValid = combine(
  $validation,
  $consentMissing,
  ({ email, phone }, isConsentMissing) => email === null && phone === null && !isConsentMissing,
);

/**
 * Set only by a submit. It goes away as soon as the consent or the country changes, since either
 * may have made it untrue.
 */
export const $consentError = createStore(false).reset(changeConsent, changeCountry, register.done);

// Without this the browser would send the form itself and reload the page.
submit.watch((event) => event.preventDefault());
sample({ clock: submit, source: $consentMissing, target: $consentError });
sample({ clock: submit, source: $validation, target: setErrors });
// An invalid form stops here; the two samples above have run for the same submit and show why.
sample({ clock: submit, source: $form, filter: $isValid, target: register });

// What the user types goes through the Input events, which also clear the error of that field;
// changeEmail and changePhone alone set the text and leave the error.
sample({ clock: changeEmailInput, target: [changeEmail, resetEmailError] });
sample({ clock: changePhoneInput, target: [changePhone, resetPhoneError] });
