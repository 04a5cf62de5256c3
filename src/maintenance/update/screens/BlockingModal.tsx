/*
 * Draws one modal in two states that `isDownloading` selects: a warning with the update button, or
 * a loader with the cancel button. It keeps no state, so a click only calls back, and the view
 * changes when the caller renders it with another flag. The caller's modal props pass through,
 * except for the title and the options that this window fixes.
 */
import type { ComponentProps } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Flex, Icon, Loader, Modal, Text } from '#ui-kit/index.ts';
import { isOutdatedWindows } from '../page/platform.ts';
import { updateAppTxt } from '../texts.ts';

export type BlockingModalProps = ComponentProps<typeof Modal> & {
  isDownloading: boolean;
  onUpdateAction: () => void;
  onCancelUpdate: () => void;
};

/** Stands before a cashier whose version may not be used any more, and offers nothing but the update. */
export function BlockingModal({ isDownloading, onUpdateAction, onCancelUpdate, ...modal }: BlockingModalProps) {
  const cancel = (
    <Button view="secondary" size="medium" fullWidth onClick={onCancelUpdate}>
      {updateAppTxt('blocking-modal.cancel-button')}
    </Button>
  );
  // False on an outdated Windows: `update || null` below then hands the modal null in place of a
  // button.
  const update = !isOutdatedWindows() && (
    <Button size="medium" fullWidth onClick={onUpdateAction}>
      <Icon data={Icons.Download24} /> {updateAppTxt('blocking-modal.update-cash-register-button')}
    </Button>
  );
  // Both spreads come first, so what is set after them wins: a caller's own `closable: true` has
  // no effect here.
  return (
    <Modal
      {...modal}
      title={updateAppTxt(isDownloading ? 'blocking-modal.update-app-title' : 'blocking-modal.update-required-title')}
      options={{
        ...modal.options,
        // Escape would lead past it otherwise.
        closable: false,
        overlayClosable: false,
        autoFocusable: true,
        okButton: isDownloading ? cancel : update || null,
      }}
    >
      <Flex direction="column" alignItems="center" gap={24}>
        {isDownloading ? <Loader /> : <Icon data={Icons.BigWarningSign} size={96} />}
        <Text variant="body-l" align="center">
          {isDownloading ? (
            <>
              {updateAppTxt('blocking-modal.downloading-new-version-text')}
              <br /> {updateAppTxt('blocking-modal.update-restart-message')}
            </>
          ) : (
            updateAppTxt('blocking-modal.update-required-text')
          )}
        </Text>
      </Flex>
    </Modal>
  );
}
