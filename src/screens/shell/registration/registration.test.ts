import { allSettled, fork } from 'effector';
import type { FormEvent } from 'react';
import { expect, it, vi } from 'vitest';
import { getCountries, getOfferUrl, getRegistrationRegion } from './countries.ts';
import * as model from './model.ts';

const submit = { preventDefault: () => {} } as FormEvent;

it('asks for the consent in Russia alone, and keeps the fields of a refused registration', async () => {
  // Only the first call fails; later ones return undefined, which the effect counts as success.
  const send = vi.fn().mockRejectedValueOnce(new Error('Такая почта уже есть'));
  const scope = fork({ handlers: [[model.register, send]] });
  const enter = (unit: typeof model.changeEmailInput, params: string) => allSettled(unit, { scope, params });
  await enter(model.changeEmailInput, ' shop@example.com ');
  await enter(model.changePhoneInput, ' ');
  // The default country is RU and no consent was given, so that error appears together with the
  // phone's; the email passes in spite of its spaces.
  await allSettled(model.submit, { scope, params: submit });
  expect(scope.getState(model.$consentError)).toBe(true);
  expect(scope.getState(model.$errors)).toEqual({ email: null, phone: 'validation.phone-error' });

  await enter(model.changePhoneInput, '');
  // The switch to KZ removes the need for the consent, and with it the error, before the next
  // submit.
  await enter(model.changeCountry, 'KZ');
  expect(scope.getState(model.$consentError)).toBe(false);
  expect(send).not.toHaveBeenCalled();
  // This is the first call that reaches the handler, and it is refused: the fields must survive
  // it.
  await allSettled(model.submit, { scope, params: submit });
  const form = { email: ' shop@example.com ', phone: '', country: 'KZ' };
  expect(send.mock.calls).toEqual([[form]]);
  expect(scope.getState(model.$form)).toEqual(form);
  // The same form is accepted now, which returns all fields and the country to their defaults.
  await allSettled(model.submit, { scope, params: submit });
  expect(scope.getState(model.$form)).toEqual({ email: '', phone: '', country: 'RU' });
});

it('knows the countries in both languages, those of most shops first', () => {
  const names = getCountries().map(({ displayedName }) => displayedName);
  expect(names.slice(0, 5)).toEqual(['🇷🇺 Россия', '🇰🇿 Казахстан', '🇧🇾 Беларусь', '🇺🇿 Узбекистан', '🇰🇬 Кыргызстан']);
  // Equal sizes prove that no country is listed twice, the popular ones included.
  expect([names.length, new Set(names).size]).toEqual([249, 249]);
  expect(getCountries('uz')[3]).toEqual({ code: 'UZ', displayedName: '🇺🇿 Oʻzbekiston' });
  expect(['BY', 'DE'].map(getRegistrationRegion)).toEqual(['BY', 'RU']);
  expect(['BY', 'UZ'].map(getOfferUrl)).toEqual([
    expect.stringMatching(/^https:.*\/oferta\.pdf$/),
    expect.stringMatching(/^https:.*\/oferta_uz\.pdf$/),
  ]);
});
