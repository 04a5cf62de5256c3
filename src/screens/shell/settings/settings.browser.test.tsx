/*
 * Runs the settings screen in a real browser page, with printing and the settings manager replaced
 * by stubs. The first test walks through the sections by keyboard and then opens one by an event
 * from outside the page. The second renders the application's form alone beside the alerts,
 * changes its settings, and then makes one print and one save fail to see both reasons told.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applicationContextService } from '#shared/page/application-context.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { applicationSection, openSettingsSection, SettingsPage } from './index.ts';

/**
 * `vi.mock` is lifted above the imports, so what its factory returns must be hoisted too, or it
 * would not exist yet.
 */
const printers = vi.hoisted(() => ({
  getAllPrinterNames: async () => ['A4', 'Лента'],
  printHtml: vi.fn(async () => {}),
}));
vi.mock('../../sale/printing/index.ts', () => printers);

const settingsManager = {
  // The stub never changes: the payment option starts as true, so one click on it must save false.
  loadLocalSettings: () => ({ enabledAdditionalPayment: true, fastQuantityInput: false, sizePrintPaper: undefined }),
  getPrinterName: () => 'A4',
  updateAppOptions: vi.fn(async () => {}),
  updatePrinterName: vi.fn(async () => {}),
  updateSizePrintPaper: vi.fn(async () => {}),
};

beforeEach(() => {
  updateAppLanguage('ru');
  applicationContextService.updateApplicationContext({ settingsManager } as never);
});

const devices = {
  id: 'devices',
  title: () => 'Устройства',
  View: ({ greeting }: { greeting: string }) => (
    <SettingsView title={greeting}>
      <button type="button">Подключить</button>
    </SettingsView>
  ),
};

test('a section is found, entered and left by the keyboard, and can be opened from elsewhere', async () => {
  const nothing = () => {};
  await render(
    <SettingsPage
      sections={[applicationSection, devices]}
      sectionProps={{ greeting: 'Здравствуйте' }}
      hasAlerts={false}
      showMainMenu={nothing}
      onRunSync={nothing}
    />,
    { wrapper: AppStoreProvider },
  );
  const tab = (name: string) => page.getByRole('tab', { name });
  await expect.element(tab('Касса и принтер')).toHaveFocus();
  // Focus starts on the first tab: the arrow moves to the second, and Enter goes into its view,
  // where the button takes the focus.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByText('Здравствуйте')).toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Подключить' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // Escape returns to the tab of the section that was left, not to the first one.
  await expect.element(tab('Устройства')).toHaveFocus();
  openSettingsSection('application');
  await expect.element(tab('Касса и принтер')).toHaveAttribute('aria-selected', 'true');
});

test("each of the application's settings is saved at once, and a failure is told", async () => {
  await render(
    <>
      <applicationSection.View />
      <AlertContainer />
    </>,
    { wrapper: AppStoreProvider },
  );
  await page.getByText('Картой на отдельном терминале').click();
  await page.getByLabelText('Принтер').selectOptions('Лента');
  await page.getByLabelText('Бумага').selectOptions('Лента — 80мм');
  // Each mock lists its calls, and each call its arguments: one choice must give exactly one save.
  expect([
    settingsManager.updateAppOptions.mock.calls,
    settingsManager.updatePrinterName.mock.calls,
    settingsManager.updateSizePrintPaper.mock.calls,
  ]).toEqual([[[{ enabledAdditionalPayment: false }]], [['Лента']], [['middle-size']]]);
  printers.printHtml.mockRejectedValueOnce(new Error('замялась бумага'));
  await page.getByRole('button', { name: 'Напечатать' }).click();
  // The stub still names 'A4', so 'Лента' here shows that the form prints with what was just
  // chosen.
  expect(printers.printHtml).toHaveBeenCalledWith('Лента', expect.any(String), 'middle-size');
  settingsManager.updateAppOptions.mockRejectedValueOnce(new Error('диск полон'));
  await page.getByText('Быстрый ввод количества').click();
  for (const reason of ['замялась бумага', 'Настройка не сохранена: диск полон']) {
    await expect.element(page.getByText(reason)).toBeInTheDocument();
  }
});
