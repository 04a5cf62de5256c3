/*
 * Shows how synchronisation stands and lets the cashier start a run by hand. The busy flag and the
 * progress come from the shared status store and the last date from the app store, so the view
 * follows runs it didn't start itself. Only the error text is the component's own state: it tells
 * of the manual run alone and is gone once the section is left. The section object at the end is
 * what the settings page lists and renders.
 */
import { format } from 'date-fns';
import { useState } from 'react';
import { DravikError } from '#api/errors.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { syncSettingsTxt } from '#shared/texts/sync-settings-txt.ts';
import { Button, Flex, Notification, Text } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { statusStore } from '../../session/status.ts';
import type { Workstation } from '../../session/workstation.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import type { Section } from './section.ts';

/** Loads everything anew, for whoever can't wait for the next round. */
function Synchronisation({ workstation }: { workstation: Workstation }) {
  const { isSyncing, progress } = useSelector(statusStore, (status) => status);
  const { lastSyncDate } = useAppSelector(localSettingsSlice.selectSlice);
  const [error, setError] = useState('');

  // Every failure ends in the catch below, so the button can drop the promise with `void` and
  // leave nothing unhandled.
  async function synchronise() {
    // Cleared before the run, or the old warning would stand beside the new progress.
    setError('');
    try {
      await workstation.synchronise('manual');
    } catch (failure) {
      logger.error('Синхронизация не удалась', failure);
      // An expired sign-in gets its own advice, to sign in again first; any other failure is put
      // into words by the shared helper.
      const isExpired = failure instanceof DravikError && failure.kind === 'auth-error';
      const reason = isExpired ? coreTxt('relogin.first') : wordsForCashier(failure);
      setError(syncSettingsTxt('sync-settings.failed', { reason }));
    }
  }
  // Without a last date this stays falsy, and the status line says that there has been no run yet.
  // The clock has 24 hours: five past two in the afternoon reads 14:05.
  const date = lastSyncDate && format(lastSyncDate, 'dd.MM.yyyy HH:mm');
  return (
    <SettingsView
      title={syncSettingsTxt('sync-settings.title')}
      description={syncSettingsTxt('sync-settings.description')}
    >
      <Flex direction="column" gap={16} alignItems="flex-start">
        <Text variant="body-s" role="status">
          {isSyncing && progress && coreTxt('status.syncing-progress', progress)}
          {isSyncing && !progress && coreTxt('status.syncing')}
          {!isSyncing &&
            (date ? syncSettingsTxt('sync-settings.last-date', { date }) : syncSettingsTxt('sync-settings.never'))}
        </Text>
        {error && <Notification type="warning">{error}</Notification>}
        {/* Disabled, it would lose the focus. */}
        <Button tabIndex={0} aria-busy={isSyncing} onClick={() => void (isSyncing || synchronise())}>
          {syncSettingsTxt('sync-settings.button')}
        </Button>
      </Flex>
    </SettingsView>
  );
}

export const synchronisationSection: Section = {
  id: 'synchronisation',
  title: () => syncSettingsTxt('sync-settings.title'),
  View: Synchronisation,
};
