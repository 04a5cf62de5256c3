/*
 * Checks the store without any screen, with two mock functions in place of the SMS store. The
 * table covers one submission of the form; the last test goes on to the code, a failure and the
 * way back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CreateCounterpartyStore, type RequiredField } from './store.ts';

// Months count from zero, so this is 20 May 2026, 15:00: a birth date of 20.05.2026 still passes
// and 21.05.2026 is in the future.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 20, 15) }));
afterEach(() => void vi.useRealTimers());

type Typed = Partial<Record<'lastName' | 'middleName' | 'phone' | 'email' | 'birthDate', string>>;

/**
 * Sets isValidForm at the end as the screen does after each change; without it the submission
 * would stop before the creation.
 */
function fill({ lastName = '', middleName = '', ...texts }: Typed) {
  const sms = { onSend: vi.fn(async () => {}), verifyCode: vi.fn(async () => true) };
  const store = new CreateCounterpartyStore(sms);
  store.setName('lastName', lastName);
  store.setName('middleName', middleName);
  for (const [field, text] of Object.entries(texts)) store.setFormData(field as 'phone', text);
  store.setIsValidForm(store.validateForm());
  return { sms, store };
}

// An expected array is what was sent: full name, phone, e-mail, card, comment and birth date. A
// string is the message about required fields, an object the marks. In the last row the blank
// e-mail is trimmed to nothing, so the submission stops without a mark.
test.each<[Typed, RequiredField[], unknown]>([
  [{ phone: '+7 (916) 123-45-67' }, [], ['', '+79161234567', '', '', '', '']],
  [{ lastName: ' Ким ', middleName: 'Ли', phone: '12345' }, ['fio'], ['Ким  Ли', '12345', '', '', '', '']],
  [{ middleName: 'Ли', birthDate: '20.05.2026' }, [], ['Ли', '', '', '', '', '2026-05-20 00:00:00']],
  [{ lastName: 'Ким', birthDate: '21.05.2026' }, [], { birthDate: true }],
  [{ lastName: 'Ким', birthDate: '05.03.90' }, [], { birthDate: true }],
  [{ phone: '1-2-3-4', email: 'a@b@cd.ru' }, [], { phone: true, email: true }],
  [{ email: 'a@bc.ru' }, ['fio', 'phone', 'email'], 'Заполните обязательные поля: ФИО и Телефон'],
  [{ email: ' ' }, [], {}],
])('%o with %o required', async (typed, required, expected) => {
  const { store } = fill(typed);
  const create = vi.fn(async () => {});
  await store.createCounterpartyValidation(create, required);
  const sent = create.mock.calls[0]?.slice(1, 7);
  expect(sent ?? (store.state.errorMessage || store.state.errors)).toEqual(expected);
});

test('a customer confirms by a code under the same id; whoever goes back to the form confirms anew', async () => {
  const refusal = (code: number) => ({ coreCodes: () => [code], coreMessages: () => [] });
  const { sms, store } = fill({ phone: '12345' });
  const create = vi.fn((..._: string[]) => Promise.reject(refusal(28_001)));
  await store.createCounterpartyValidation(create, []);
  const { counterpartyId } = store.state;
  expect(store.state.step).toBe('CONFIRM');
  expect(sms.onSend).toHaveBeenCalledWith({ counterpartyId, phone: '12345' });

  create.mockImplementation(() => Promise.reject(refusal(1)));
  await store.handleCreateCounterparty(create, []);
  // The creation isn't awaited by handleCreateCounterparty, so its rejection has to settle before
  // the state is read.
  await vi.advanceTimersByTimeAsync(0);
  expect(store.state).toMatchObject({ step: 'ERROR', errorMessageLoyalty: 'Покупатель не создан', isCreating: false });
  store.changeStep('REGISTRATION');
  await store.createCounterpartyValidation(create, []);
  const attempts = create.mock.calls.map((args) => [args[0], args[11], args[12]]);
  expect(attempts).toEqual(['UNCHECKED', 'CHECKED', 'UNCHECKED'].map((status) => [counterpartyId, status, '']));
});
