/*
 * Walks through the connecting screens in a real browser with a mocked search, in one test whose
 * parts build on each other. It covers an address search that fails, a bank search that finds
 * nothing and a search that is given up, and checks after each return to the tiles where the focus
 * or the message is.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createSettingsWrapper } from '#shared/page/settings/SettingsWrapper.tsx';
import type { PinpadDevice } from '../../contract.ts';
import { PinpadSettings } from './PinpadSettings.tsx';

test('a terminal that works with a bank is sought with the chosen one; Escape leads back to the makers', async () => {
  // By default the search ends without a device, which the screen reports as not found. The two
  // Once mocks below each change a single call.
  const runSearch = vi.fn(async (): Promise<PinpadDevice | undefined> => undefined);
  const onGiveUp = vi.fn();
  await render(
    <PinpadSettings
      pinpad={undefined}
      runSearch={runSearch}
      onGiveUp={onGiveUp}
      {...{ questions: [], onAsk: async () => {}, attempt: async () => {}, onDisconnect: () => {} }}
    />,
    {
      wrapper: createSettingsWrapper({ country: 'ru' }),
    },
  );
  await page.getByRole('button', { name: 'Unitodi' }).click();
  await expect.element(page.getByLabelText('IP-адрес')).toHaveFocus();
  // Nobody answers there: the address stays for the next try.
  runSearch.mockRejectedValueOnce(new Error('ECONNREFUSED'));
  // Selects the address already in the field, so that typing replaces it instead of adding to it.
  await userEvent.keyboard('{Control>}a{/Control}10.0.0.7{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('не отвечает');
  await page.getByRole('button', { name: 'Unitodi' }).click();
  await expect.element(page.getByLabelText('IP-адрес')).toHaveValue('10.0.0.7');
  await userEvent.keyboard('{Escape}');
  // Closing the modal must lead back to the tile that was chosen, not to the start of the
  // settings.
  await expect.element(page.getByRole('button', { name: 'Unitodi' })).toHaveFocus();

  // Only a development build offers it.
  await page.getByRole('button', { name: 'Test' }).click();
  // The index counts from zero, so this waits until at least eleven banks are listed.
  await expect.element(page.getByRole('radio').nth(10)).toBeInTheDocument();
  await page.getByText('Т-Банк').click();
  await page.getByRole('button', { name: 'Найти терминал' }).click();
  // The last argument is undefined because no address is asked for on the way through the bank
  // list.
  expect(runSearch).toHaveBeenCalledWith('testpinpad', 'T_bank', undefined);
  await expect.element(page.getByRole('alert')).toHaveTextContent('не найден');

  // A promise that never settles holds the waiting screen open until Escape.
  runSearch.mockReturnValueOnce(new Promise(() => {}));
  await page.getByRole('button', { name: 'Test' }).click();
  await page.getByText('Другой банк').click();
  await page.getByRole('button', { name: 'Найти терминал' }).click();
  await expect.element(page.getByRole('button', { name: 'Прервать поиск' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Test' })).toHaveFocus();
  // Exactly once: the Escape that closed the address modal earlier had no search to give up.
  expect(onGiveUp).toHaveBeenCalledOnce();
});
