/*
 * Checks the debt repayment from three sides: how thrown values of many shapes become a kind and a
 * text, which amounts the form schema accepts, and how the `debtPayment` state moves through a
 * repayment. The first two parts call the functions directly from tables of cases. The last one
 * dispatches to the shared `appStore` with a mock manager, so the state is reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AUTH_ERROR_CODE, DravikError, ErrorMessage } from '#api/errors.ts';
import { appStore } from '#shared/page/store/store.ts';
import { createDebtPaymentFormSchema, normalizeDebtPaymentError, repayDebt, resetDebtPayment } from './index.ts';

const { AuthError, NetworkError, ServiceError } = ErrorMessage;
const DEFAULT = 'Не удалось принять оплату долга. Попробуйте ещё раз.';
const entry = (code: number, error: string) => ({ code, error, moreInfo: '' });
/**
 * Just the keys of `ancestors` are read as class names, so the 1 in the table below carries no
 * meaning.
 */
const core = (name: string, fields: object = {}, ancestors: object = {}) => ({
  $classData: { name, ancestors },
  ...fields,
});

/**
 * `messages` sits on the prototype and reads `this.texts`, so the text is found only if the method
 * is called on the instance.
 */
class Inherited {
  readonly texts = ['Смена закрыта'];
  messages() {
    return this.texts;
  }
}
/**
 * The blank first text has to be skipped. The link to itself, set below, would keep the search for
 * API entries running in a circle if it did not remember the objects it has visited.
 */
const cyclic: Record<string, unknown> = { cause: { messages: [' ', 'Нет бумаги'] } };
cyclic.itself = cyclic;

test.each<[string, thrown: unknown, kind: string, message: string]>([
  ['an expired sign-in', new DravikError([entry(1, 'x'), entry(AUTH_ERROR_CODE, 'y')]), 'auth', AuthError],
  ['a dropped line', new DravikError([entry(1, 'TypeError: Failed to fetch')]), 'network', NetworkError],
  ['a service in trouble', DravikError.fromString(ServiceError, 503), 'service', ServiceError],
  ['a refusal without a reason', new DravikError([]), 'unknown', ''],
  ['an unknown cashier', core('x.IncorrectAuthCashierNotFound', { msg: 'Кассира нет' }), 'auth', 'Кассира нет'],
  ['the same without a text', core('x.IncorrectAuthCashierNotFound', { msg: ' ' }), 'auth', AuthError],
  ['an ancestor', core('x.Lost', {}, { 'x.NetworkException': 1 }), 'network', NetworkError],
  ['a nested name', { stackdata: { name: 'IncorrectAuthTokenException' } }, 'auth', AuthError],
  ['entries deep inside', { answer: [{ errors: [entry(AUTH_ERROR_CODE, 'Войдите')] }] }, 'auth', 'Войдите'],
  ['a cyclic object', cyclic, 'unknown', 'Нет бумаги'],
  ['a method of the class', new Inherited(), 'unknown', 'Смена закрыта'],
  ['a text', 'OfflineMode', 'network', NetworkError],
  ['another text', 'Терминал занят', 'unknown', 'Терминал занят'],
  ['an error', new Error('Терминал занят'), 'unknown', 'Терминал занят'],
  ['null', null, 'unknown', DEFAULT],
  ['a number', 7, 'unknown', DEFAULT],
])('what the cashier reads of %s', (_, thrown, kind, message) => {
  expect(normalizeDebtPaymentError(thrown)).toEqual({ kind, message });
});

test.each([
  [500, undefined],
  [1, undefined],
  [501, 'Это больше, чем покупатель должен'],
  [0, 'Введите, сколько вносит покупатель'],
  ['', 'Введите, сколько вносит покупатель'],
  ['x', 'Введите, сколько вносит покупатель'],
  [undefined, 'Введите сумму'],
])('of a debt of 500, %j may be repaid: %s', async (amount, error) => {
  // For a debt of 500, 500 passes and 501 breaks the maximum. '' and 'x' become 0 and fail the
  // minimum of 1, while undefined skips that transform and gets the text for a missing amount.
  const schema = createDebtPaymentFormSchema({ debtAmount: 500 });
  const refusal = await schema.validate({ amount }).then(
    () => undefined,
    ({ message }: Error) => message,
  );
  expect(refusal).toBe(error);
});

const manager = { repayDebt: vi.fn(async () => {}) };
const request = {
  ac: { debtRepaymentManager: manager },
  ...{ amount: 1000, comment: 'Часть', counterpartyId: 'M_1_Counterparty', cashAmount: 300, nonCashAmount: 700 },
};
const state = () => (appStore.getState() as { debtPayment: object }).debtPayment;
beforeEach(() => void appStore.dispatch(resetDebtPayment()));

test('one repayment at a time; a failure keeps the amount that was tried', async () => {
  // The pending action is dispatched synchronously, so the state is already loading before
  // anything is awaited. The thunk's condition stops the second repayment, so neither the manager
  // nor `lastPaidAmount` sees its 5.
  const first = appStore.dispatch(repayDebt(request));
  expect(state()).toEqual({ status: 'loading', lastPaidAmount: 1000 });
  await appStore.dispatch(repayDebt({ ...request, amount: 5 }));
  await first;
  expect(manager.repayDebt.mock.calls).toEqual([[1000, 'Часть', 'M_1_Counterparty', 300, 700]]);
  expect(state()).toEqual({ status: 'success', lastPaidAmount: 1000 });

  // An empty list of entries yields an empty message, which the rejected case replaces with the
  // default text.
  manager.repayDebt.mockRejectedValueOnce(new DravikError([]));
  await appStore.dispatch(repayDebt({ ...request, amount: 20 }));
  expect(state()).toEqual({ status: 'error', lastPaidAmount: 20, error: DEFAULT, errorKind: 'unknown' });
});
