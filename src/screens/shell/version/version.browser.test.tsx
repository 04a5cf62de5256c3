/*
 * Checks the notice strip and the action behind its button in a browser. The update client and the
 * desktop shell are replaced by mocks, and the platform is set through spies, so the choice
 * between link, instructions, warning and update can be seen from which mock was called. Notices
 * go through the real notifyVersionUpdate with a made-up cashier in the application context.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { removeContainer } from '#maintenance/notifications/page/app-notify.tsx';
import { applicationContextService } from '#shared/page/application-context.ts';
import { registry } from '#shared/run/registry.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import { mapActionsByType, notifyVersionUpdate } from './index.ts';

/**
 * Vitest moves vi.mock above the imports, so its factory can't use an ordinary constant of this
 * module; vi.hoisted creates the mock early enough.
 */
const quickUpdate = vi.hoisted(() => vi.fn(async () => true));
vi.mock('#maintenance/update/page/client.ts', () => ({ updateAppBusClient: { quickUpdate } }));

const openExternal = vi.fn();
beforeEach(() => {
  registry.desktopShell = { openExternal, relaunch() {} };
});
// Leaves no strip, stored value, spy or shell to the next test.
afterEach(() => {
  removeContainer();
  localStorage.clear();
  vi.restoreAllMocks();
  registry.desktopShell = undefined;
});

const notice = (text: string, type = 'info') => ({ type, text, buttonText: 'Обновить', onUpdateAction: 'update' });
/**
 * The repeated letter fills the 36 characters of a uuid, so 'a' and 'b' are two different
 * cashiers. The cast is needed because the context holds just the one method that identityOf
 * calls.
 */
const enter = (letter: string) =>
  applicationContextService.updateApplicationContext({
    cashierManager: { mainOrFirstCashier: () => ({ id: `M_${letter.repeat(36)}_Cashier` }) },
  } as never);
const strip = () => page.getByTestId('app-notification');
const close = () => page.getByTestId('close-app-notification');

test('shows a notice until this cashier has closed it, and a warning each time', async () => {
  enter('a');
  notifyVersionUpdate(notice('4.358'));
  await close().click();
  notifyVersionUpdate(notice('4.358'));
  // The same notice and the same cashier give the same identity, so no strip comes back.
  expect(strip().elements()).toEqual([]);
  // The notice is unchanged; a new cashier alone makes it unseen.
  enter('b');
  notifyVersionUpdate(notice('4.358'));
  await expect.element(strip()).toHaveTextContent('4.358');

  notifyVersionUpdate(notice('4.359', 'error'));
  await expect.element(strip()).toHaveTextContent('4.359');
  // An error is passed on without onClose, and the strip then has no button to close it.
  expect(close().elements()).toEqual([]);
});

// The second row has a link that is no web address: the action runs but the shell must not be
// called. The last has no link, so on Linux the instructions open, at an address matched by its
// scheme alone.
test.each([
  { platform: 'win32', action: 'link', link: 'https://a.example', opens: 'https://a.example' },
  { platform: 'win32', action: 'link', link: 'calc.exe', opens: undefined },
  { platform: 'linux', action: 'link', link: 'https://a.example', opens: 'https://a.example' },
  { platform: 'linux', action: 'update', link: undefined, opens: expect.stringMatching(/^https:/) },
])('$action on $platform opens $opens', async ({ platform, action, link, opens }) => {
  // The mock is shared by the rows, and each must count its own calls.
  openExternal.mockClear();
  vi.spyOn(systemService, 'platform', 'get').mockReturnValue(platform);
  await mapActionsByType(action, link)();
  expect(openExternal.mock.calls).toEqual(opens ? [[opens]] : []);
  expect(quickUpdate).not.toHaveBeenCalled();
});

test('says what became of an update that changes nothing', async () => {
  await render(<AlertContainer />);
  vi.spyOn(systemService, 'platform', 'get').mockReturnValue('win32');
  const press = mapActionsByType('update', undefined);
  // Holds for one call; later calls fall back to the default answer, true.
  quickUpdate.mockResolvedValueOnce(false);
  // Not awaited: expect.element retries until the alert is visible.
  void press();
  await expect.element(page.getByText('Новой версии пока нет')).toBeVisible();
  quickUpdate.mockRejectedValueOnce(new Error('ECONNRESET'));
  void press();
  await expect.element(page.getByText('Не удалось обновить Кассу')).toBeVisible();

  quickUpdate.mockClear();
  // Makes the system look like Windows 7 through the flag, the release and the name together. The
  // flag is a plain assignment, which restoring the spies doesn't undo, so it is put back by hand
  // below.
  Object.assign(registry, { isWin32: true });
  vi.spyOn(systemService, 'release', 'get').mockReturnValue('6.1.7601');
  vi.spyOn(systemService, 'osVersion', 'get').mockReturnValue('Windows 7 Professional');
  await mapActionsByType('update')();
  Object.assign(registry, { isWin32: false });
  await expect.element(page.getByText('не работает на этой Windows')).toBeVisible();
  // The warning takes the place of the update, which must not even be tried.
  expect(quickUpdate).not.toHaveBeenCalled();
});
