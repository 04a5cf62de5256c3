/*
 * Renders the settings widgets in a real browser and works them as a cashier would, finding things
 * by their role and Russian words. The owner is played by mocks and fixed props, so a choice shows
 * up in the calls, while the widget keeps showing the old value until it is rendered anew.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createSettingsWrapper } from '#shared/page/settings/SettingsWrapper.tsx';
import { registry } from '#shared/run/registry.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { QrDisplaySettingsUI, SelectLanguage, SizeCheckSelect } from './index.ts';

// The tests look for Russian words, so the language has to be set before each render.
beforeEach(() => updateAppLanguage('ru'));

test('another language is taken only after the question of a restart', async () => {
  const onChange = vi.fn();
  await render(<SelectLanguage language="ru" onChange={onChange} />);
  const segment = (name: string) => page.getByRole('radio', { name });
  // Waits until the dialog is gone, so that the next round can't find the one just answered.
  const choose = async (answer: string) => {
    await userEvent.click(page.getByText('UZ', { exact: true }));
    await page.getByRole('dialog').getByRole('button', { name: answer }).click();
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  };
  await choose('Отмена');
  await expect.element(segment('RU')).toBeChecked();
  expect(onChange).not.toHaveBeenCalled();
  await choose('Перезапустить');
  expect(onChange.mock.calls).toEqual([['uz']]);
  // Still RU after a yes: the test's owner never passes another `language`.
  await expect.element(segment('RU')).toBeChecked();
});

test('a printer and a paper are chosen for documents and tried', async () => {
  // `size` stays 'middle-size' throughout. That is why the print below gets it, although the
  // narrow tape was selected before.
  const props = { size: 'middle-size', onSizeChange: vi.fn(), onPrinterChange: vi.fn(), printHtml: vi.fn() } as const;
  const screen = await render(<SizeCheckSelect {...props} printer="" printerNames={['A', 'B']} />);
  const button = page.getByRole('button');
  // No printer looks chosen before one is.
  await expect.element(page.getByLabelText('Принтер')).toHaveValue('');
  await expect.element(button).toBeDisabled();
  await page.getByLabelText('Принтер').selectOptions('A');
  await page.getByLabelText('Бумага').selectOptions('Лента — 56мм');
  expect([props.onPrinterChange.mock.calls, props.onSizeChange.mock.calls]).toEqual([[['A']], [['small-size']]]);

  // Stands for the owner taking over the choice; only now does the test button become enabled.
  await screen.rerender(<SizeCheckSelect {...props} printer="A" printerNames={['A', 'B']} />);
  await button.click();
  expect(props.printHtml.mock.calls).toEqual([['A', expect.stringContaining('class="sheet"'), 'middle-size']]);

  // The flag is read during the render of `SizeCheckSelect`, so it is set for this one and put
  // back at once, as `registry` is shared. Opening the instruction later renders only
  // `PrinterSettings`, and the link stays.
  Object.assign(registry, { isWin32: true });
  await screen.rerender(<SizeCheckSelect {...props} printer="A" printerNames={['A']} columnView />);
  Object.assign(registry, { isWin32: false });
  await expect.element(button).not.toBeInTheDocument();
  await page.getByText('инструкция').click();
  await expect.element(page.getByRole('dialog', { name: 'Настройки Windows для печати чека' })).toBeInTheDocument();
});

// In order: not known yet, known and not connected, connected while not yet known, and connected
// with a test code to show.
test.each([
  [{ isInitialized: false }, []],
  [{}, ['Подключить']],
  [{ qrDisplaySetting: {}, isInitialized: false }, ['Очистить дисплей', 'Отключить']],
  [{ qrDisplaySetting: {}, shouldShowTestQrButton: true }, ['Показать тестовый код', 'Отключить']],
])('the QR display offers what fits its state: %o', async (state, buttons) => {
  const nothing = () => {};
  await render(
    <QrDisplaySettingsUI
      {...state}
      onClickShowTestQr={nothing}
      onClickClear={nothing}
      onClickConnectButton={nothing}
      onClickDisconnect={nothing}
    />,
    { wrapper: createSettingsWrapper({ country: 'kz' }) },
  );
  // `elements()` does not wait, so it reads what the finished render has put on the page.
  const shown = page.getByRole('button').elements();
  expect(shown.map((button) => button.textContent)).toEqual(buttons);
  // The payment heading is absent because of the country passed to the wrapper.
  await expect.element(page.getByText('Mertech')).not.toBeInTheDocument();
});
