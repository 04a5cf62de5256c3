/*
 * Joins the quick update to the blocking window: the hook's flag and cancel go through unchanged,
 * while on Linux the update button opens instructions instead of starting the hook's update.
 */
import type { ComponentProps } from 'react';
import type { Modal } from '#ui-kit/index.ts';
import { useQuickUpdate } from '../page/hooks.ts';
import { isLinux, openLinuxInstructions } from '../page/platform.ts';
import { BlockingModal } from './BlockingModal.tsx';

/** The same with its update: the caller decides when to show it. */
export function BlockedVersionModal(modal: ComponentProps<typeof Modal>) {
  const { isDownloading, quickUpdate, cancelUpdate } = useQuickUpdate();
  return (
    <BlockingModal
      {...modal}
      isDownloading={isDownloading}
      onUpdateAction={isLinux() ? openLinuxInstructions : quickUpdate}
      onCancelUpdate={cancelUpdate}
    />
  );
}
