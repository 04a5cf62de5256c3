/*
 * Walks through the settings of scales and QR displays in a real browser, with the bus clients
 * replaced by recorded answers. Each test sets what a device answers, acts as the cashier would by
 * keyboard or mouse, and then checks both the screen and the calls that reached the client. The
 * answers are made anew before each test, so neither calls nor one-time replies pass from one to
 * the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applicationContextService } from '#shared/page/application-context.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { createSettingsWrapper } from '#shared/page/settings/SettingsWrapper.tsx';
import { registry } from '#shared/run/registry.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { QrDisplaySettings, TEST_QR_DATA } from '../qr-display/settings/index.ts';
import { ScalesSettings } from '../scales/settings/index.ts';

/**
 * Resolves to the given value, or to undefined without one, and records the arguments of each
 * call.
 */
const answer = <Value,>(value?: Value) => vi.fn(async (..._args: unknown[]): Promise<Value | undefined> => value);
type Client = Record<string, ReturnType<typeof answer>>;

/**
 * Module mocks are hoisted above the imports, so what their factories use has to be hoisted as
 * well.
 */
const { ports, clients, clientOf } = vi.hoisted(() => {
  const clients: Record<string, Client> = {};
  // Each test has devices of its own.
  const clientOf = (name: string): Client =>
    new Proxy(
      {},
      {
        // The lookup waits until the call itself. The page's modules get their client once, at
        // import, yet reach the answers of the current test.
        get:
          (_, operation: string) =>
          (...args: unknown[]) =>
            clients[name]![operation]!(...args),
      },
    );
  return { ports: [{ COM3: 'COM3. Massa-K' }, { COM4: 'COM4. Mertech' }], clients, clientOf };
});
vi.mock('#shared/page/bus-clients.ts', () => ({
  settingsBusClient: {},
  persistDataBusClient: {},
  serialPortsBusClient: { getCOMPortList: async () => ports },
}));
vi.mock('../scales/page/client.ts', () => ({ scalesBusClient: clientOf('scales') }));
vi.mock('../qr-display/page/client.ts', () => ({ qrDisplayBusClient: clientOf('display') }));

const button = (name: string) => page.getByRole('button', { name });
const dialog = page.getByRole('dialog');

let scales: Client;
let display: Client;
beforeEach(() => {
  // The controls below are found by their Russian words.
  updateAppLanguage('ru');
  // The makers' drivers run there alone.
  Object.assign(registry, { isWin32: true });
  scales = {
    getScalesSettings: answer(),
    createScales: answer(),
    findScales: answer<object>({ name: 'MK-15', port: 'COM3', vendor: 'massa-k' }),
    recordScalesSettings: answer(),
    closeConnect: answer(),
  };
  display = {
    getQrDisplaySettings: answer(),
    findQrDisplay: answer<object>({ port: 'COM4', vendor: 'mertech' }),
    recordQrDisplaySettings: answer(),
    closeConnect: answer(),
    showQr: answer(),
    clear: answer(),
  };
  // Replaces the entries inside the shared object, which the proxies hold on to; a new object
  // would not reach them.
  Object.assign(clients, { scales, display });
});

test('scales are connected by Enter alone, on any port, and forgotten again', async () => {
  await render(<ScalesSettings />);
  await button('Подключить весы').click();
  // Enter alone must do for each step, so the focus has to be on the right control before every
  // press.
  const walkToPort = async () => {
    await expect.element(page.getByTestId('vendor-massaK')).toHaveFocus();
    await read();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByTestId('connection-usb')).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByLabelText('Порт')).toHaveFocus();
  };
  await walkToPort();
  // Holds for the next search only; later ones fall back to the answer set before the test.
  scales.findScales!.mockRejectedValueOnce(new Error('Весы не подключены'));
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Весы не подключены');
  // Somebody else was quicker: no text, and another try.
  scales.findScales!.mockResolvedValueOnce(undefined);
  await page.getByLabelText('Порт').selectOptions('COM3');
  await button('Найти весы').click();
  // After a search without a result the port is empty again, so the next Enter searches all ports.
  await expect.element(page.getByLabelText('Порт')).toHaveValue('');
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('MK-15, порт COM3')).toBeInTheDocument();
  // With no port chosen the whole list is searched, with COM3 chosen only that one, and then the
  // whole list again.
  expect(scales.findScales!.mock.calls).toEqual([[ports], [[{ COM3: 'COM3' }]], [ports]]);
  expect(scales.recordScalesSettings).toHaveBeenCalledWith({ name: 'MK-15', port: 'COM3', vendor: 'massa-k' });

  await button('Отключить').click();
  await expect.element(button('Подключить весы')).toBeInTheDocument();
  // Forgetting the device passes true; giving up a search, in the last test, passes false.
  expect(scales.closeConnect!.mock.calls).toEqual([[true]]);
});

test('a test code doesn’t outlast the settings, nor the next change of the receipt', async () => {
  // Keeps the listener that the page subscribes, so the test can announce a change of the receipt
  // by hand.
  let changeReceipt = () => {};
  applicationContextService.setReducer({
    getState() {},
    subscribe(listener) {
      changeReceipt = listener;
      return () => {};
    },
  });
  // The display is already recorded, so the test code can be shown without a search.
  display.getQrDisplaySettings!.mockResolvedValue({ port: 'COM4', vendor: 'mertech' });
  const { unmount } = await render(<QrDisplaySettings />, { wrapper: createSettingsWrapper() });
  await button('Показать тестовый код').click();
  await expect.element(button('Очистить дисплей')).toBeInTheDocument();
  changeReceipt();
  await vi.waitFor(() => expect(display.clear).toHaveBeenCalledTimes(1));
  await button('Показать тестовый код').click();
  await expect.element(button('Очистить дисплей')).toBeInTheDocument();
  await unmount();
  // One clearing came from the receipt and the second from leaving the page while the code was
  // shown.
  expect(display.clear).toHaveBeenCalledTimes(2);
});

test('a search that was given up leaves nothing, and holds up no other', async () => {
  await render(<QrDisplaySettings />, { wrapper: createSettingsWrapper() });
  // Takes over the promise's resolve, so the first search stays pending until the test lets it
  // finish.
  let find = (_: object) => {};
  const found = new Promise<object>((resolve) => {
    find = resolve;
  });
  display.findQrDisplay!.mockReturnValueOnce(found);
  await button('Подключить').click();
  await expect.element(page.getByLabelText('Порт')).toHaveValue('COM3');
  await read();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('status')).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // Closing the window during a search ends the connection, with no settings recorded.
  expect(display.closeConnect!.mock.calls).toEqual([[false]]);

  display.findQrDisplay!.mockRejectedValueOnce(new Error('На порту COM3 нет дисплея'));
  await button('Подключить').click();
  await button('Найти дисплей').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('На порту COM3 нет дисплея');
  // The search that was given up finds its display only now, after a later one has failed. Its
  // answer for COM3 must not be recorded.
  find({ port: 'COM3', vendor: 'mertech' });
  await page.getByLabelText('Порт').selectOptions('COM4');
  expect(display.recordQrDisplaySettings).not.toHaveBeenCalled();
  await button('Найти дисплей').click();
  await button('Показать тестовый код').click();
  expect(display.showQr).toHaveBeenCalledWith(TEST_QR_DATA);
  await button('Очистить дисплей').click();
  // Exactly one record is expected, that of the third search on COM4.
  expect(display.recordQrDisplaySettings!.mock.calls).toEqual([[{ port: 'COM4', vendor: 'mertech' }]]);
  await button('Отключить').click();
  await expect.element(button('Подключить')).toBeInTheDocument();
  expect(display.closeConnect).toHaveBeenLastCalledWith(true);
});
