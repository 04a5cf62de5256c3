import { useEffect, useState } from 'react';
import { logger } from '#shared/logger/logger.ts';
import { updateAppBusClient } from './client.ts';

/** Whether this register can replace itself; asked once. */
export function useUpdateExisting(): boolean {
  const [exists, setExists] = useState(false);
  useEffect(() => {
    updateAppBusClient.isUpdateExisting().then(setExists, () => setExists(false));
  }, []);
  return exists;
}

/** Check, download and installation in one. `cancelUpdate` only takes the progress away. */
export function useQuickUpdate() {
  const [isDownloading, setDownloading] = useState(false);
  return {
    isDownloading,
    quickUpdate() {
      setDownloading(true);
      updateAppBusClient
        .quickUpdate()
        // The main process has logged the reason; the cashier finds the same button again.
        .catch((failure) => logger.debug('Обновление не удалось', failure))
        .finally(() => setDownloading(false));
    },
    cancelUpdate: () => setDownloading(false),
  };
}
