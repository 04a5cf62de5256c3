/*
 * Drives the connect modal in a browser by keyboard, then checks the form's validation, the error
 * texts and the settings rows directly. The modal's searches are promises that the test settles
 * itself, so it decides when, how and in what order the answers arrive. `open` hands out those
 * pending searches together with the mocks; a search is in the list only after the modal has asked
 * for it.
 */
import { beforeEach, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { DeviceNotFound, NativeLibraryError, TaxationTypesNotReceivedOnConnectException } from '../../errors.ts';
import type { FiscalDevice } from '../../operations.ts';
import type { VikiPrinter } from '../../viki/answers.ts';
import { FRSettings } from '../settings-view.tsx';
import { connectionErrorText, getVikiDriverErrorMessage } from './error-messages.ts';
import { vikiConnectKktFormSchema } from './form-schema.ts';
import { VikiPrintModalComponent } from './modal.tsx';
import { VikiFRSettings } from './settings.tsx';

beforeEach(() => updateAppLanguage('ru'));

/**
 * The number goes into the name as well: printer '3' is found on screen as "Вики Принт 3" and
 * recognised in the connection by its plant number.
 */
const printer = (plant_number: string): VikiPrinter => ({
  plant_number,
  model: { latin: 'VikiPrint_80', cyrilic: `Вики Принт ${plant_number}` },
});
const device = { sn: '1' } as FiscalDevice;

/**
 * A promise that is settled from outside. The executor runs inside the constructor, so `resolve`
 * and `reject` are already on the object when it is returned.
 */
function ask<T>() {
  const answer = {} as { promise: Promise<T>; resolve: (value: T) => void; reject: (error: unknown) => void };
  answer.promise = new Promise((resolve, reject) => Object.assign(answer, { resolve, reject }));
  return answer;
}

/** A modal whose searches and connections are answered by the test. */
async function open() {
  // One entry for each call of `loadKktList`, in the order of the calls.
  const searches: ReturnType<typeof ask<VikiPrinter[]>>[] = [];
  const loadKktList = vi.fn(() => {
    const search = ask<VikiPrinter[]>();
    searches.push(search);
    return search.promise;
  });
  // Connects at once unless a test queues another outcome for the next call.
  const connectAsync = vi.fn(async () => device);
  const [onConnected, onClose] = [vi.fn(), vi.fn()];
  await render(<VikiPrintModalComponent open loadKktList={loadKktList} {...{ connectAsync, onConnected, onClose }} />);
  await read();
  return { searches, loadKktList, connectAsync, onConnected, onClose };
}

test('one Enter finds the only printer and connects it', async () => {
  const { searches, loadKktList, connectAsync, onConnected } = await open();
  await userEvent.keyboard('{Enter}');
  expect(loadKktList).toHaveBeenCalledWith({ address: '127.0.0.1', port: '8088', config: {} });
  searches[0]!.resolve([printer('1')]);
  await vi.waitFor(() => expect(onConnected).toHaveBeenCalledWith(device));
  const connection = {
    address: '127.0.0.1',
    port: '8088',
    config: { plantNumber: '1', deviceName: 'Вики Принт 1' },
    requireTaxationTypes: true,
  };
  expect(connectAsync).toHaveBeenCalledWith(connection, expect.any(AbortSignal));
});

test('the answer of an earlier search changes nothing; of several printers one is chosen', async () => {
  const { searches, connectAsync } = await open();
  // The second Enter starts a new search while the first is still pending; the later one is then
  // answered first.
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard('{Enter}');
  searches[1]!.resolve([printer('2'), printer('3')]);
  await expect.element(page.getByText('Вики Принт 3')).toBeVisible();
  // Were this late answer taken, its only printer would be connected without a choice, as in the
  // test above, and the plant number below would be 1.
  searches[0]!.resolve([printer('1')]);
  // One step down leads from printer 2, the first of the list, to printer 3.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await vi.waitFor(() => expect(connectAsync).toHaveBeenCalledOnce());
  // The empty object puts no condition on the second argument, the signal.
  expect(connectAsync.mock.lastCall).toMatchObject([{ config: { plantNumber: '3' } }, {}]);
});

test('a failed connection says why and is tried again; Escape gives one up', async () => {
  const { searches, connectAsync, onConnected, onClose } = await open();
  connectAsync.mockRejectedValueOnce(DeviceNotFound);
  await userEvent.keyboard('{Enter}');
  searches[0]!.resolve([printer('1')]);
  await expect.element(page.getByText('Не удалось подключиться к ККТ.')).toBeVisible();
  const hanging = ask<FiscalDevice>();
  connectAsync.mockReturnValueOnce(hanging.promise);
  // No second search is answered here, so this Enter can reach the connection only through the
  // printer already found.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('viki-connect-progress')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Найти ККТ' })).toHaveFocus();
  // The connection succeeds after it was given up, and its result has to be dropped.
  hanging.resolve(device);
  // A timer turn lets the promise callbacks of the late answer run first; without it the check
  // could pass before `onConnected` had its chance to be called.
  await new Promise((resolve) => setTimeout(resolve));
  const [, signal] = connectAsync.mock.lastCall as unknown as [unknown, AbortSignal];
  expect([signal.aborted, onConnected.mock.calls, onClose.mock.calls]).toEqual([true, [], []]);
});

test('no printer and no service are told apart', async () => {
  const { searches } = await open();
  await userEvent.keyboard('{Enter}');
  searches[0]!.resolve([]);
  await expect.element(page.getByText('не видит ни одной ККТ')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  // The reason is a bare string, so the text about the service must not depend on getting an Error
  // object.
  searches[1]!.reject('boom');
  await expect.element(page.getByText('VikiDriver не отвечает.')).toBeVisible();
});

// An undefined error means that the field is accepted. Spaces around an address are tolerated,
// padded octets such as 001 and host names are not. Ports 0 and 65536 lie just outside the range,
// and a blank field asks for a value instead of complaining of the format.
it.each([
  [{ address: ' 10.0.0.1 ', port: '8088' }, undefined, undefined],
  [{ address: '192.168.001.10', port: '0' }, 'Неверный формат', 'Неверный формат'],
  [{ address: 'kassa.local', port: '65536' }, 'Неверный формат', 'Неверный формат'],
  [{ address: ' ', port: '' }, 'Укажите IP-адрес', 'Укажите порт'],
])('takes the address %j', (typed, address, port) => {
  expect(vikiConnectKktFormSchema(typed).errors).toEqual({ address, port });
});

// An empty driver text gives way to the code, and a text that already begins with the heading does
// not get it twice.
it.each([
  [new NativeLibraryError(15, '15 Ошибка ФН'), 'Ошибка VikiDriver.\n15 Ошибка ФН'],
  [new NativeLibraryError(-2, ''), 'Ошибка VikiDriver.\n-2'],
  [new NativeLibraryError(7, 'Ошибка VikiDriver. Занято'), 'Ошибка VikiDriver. Занято'],
  [new Error('boom'), undefined],
])('says %s', (error, text) => {
  expect(getVikiDriverErrorMessage(error)).toBe(text);
});

test('a connected printer shows its facts, and what is unknown as unknown', async () => {
  expect(connectionErrorText(TaxationTypesNotReceivedOnConnectException)).toContain('системы налогообложения');
  const connectionConfig = { address: '10.0.0.1', port: 8088, config: { plantNumber: ' ' } };
  await render(
    <VikiFRSettings title="Вики Принт" connectionConfig={connectionConfig}>
      <FRSettings.FRProperty name="A" value=" padded " />
      <FRSettings.FRProperty name="B" value="" showUnknownValue={false} />
    </VikiFRSettings>,
  );
  // `textContent` joins name and value without a gap: "A" and the trimmed " padded " read
  // "Apadded". "B" stands alone because `showUnknownValue={false}` leaves its empty value empty.
  const rows = [...document.querySelectorAll('#settings div > div > div')].map((row) => row.textContent);
  expect(rows).toEqual(['Заводской номер:неизвестно', 'Адрес подключения:10.0.0.1:8088', 'Apadded', 'B']);
});
