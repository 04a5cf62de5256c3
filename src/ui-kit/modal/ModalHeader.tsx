/*
 * Builds the top of a window from a back arrow, a title and a cross, each control replaceable
 * through its slot. What closable holds decides which standard controls exist, and absent differs
 * from false.
 */
import type { ReactNode } from 'react';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { Text } from '../text/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { slotNode } from './slots.ts';
import { WindowHeader } from './WindowParts.tsx';

type Props = {
  actionButton?: ReactNode;
  closeButton?: ReactNode;
  closable?: boolean;
  title?: string;
  /** Stands under the title. */
  subheader?: ReactNode;
  onClose?: () => void;
  onBack?: () => void;
};

export function ModalHeader(props: Props) {
  // Without a back step of its own the arrow closes the window.
  const { actionButton, closeButton, closable, title, subheader, onClose, onBack = onClose } = props;
  const back = closable !== false && (
    <IconButton
      icon={Icons.ArrowLeft}
      dataTestId="modal-back-button"
      aria-label={sharedUiTxt('back-button.label')}
      onClick={() => onBack?.()}
    />
  );
  // The cross needs closable to be true; when it is absent only the arrow shows.
  const close = closable && (
    <IconButton
      icon={Icons.Close}
      dataTestId="modal-close"
      aria-label={sharedUiTxt('close-button.label')}
      onClick={() => onClose?.()}
    />
  );
  // False hides even a given closeButton, while a given actionButton still shows.
  return (
    <WindowHeader back={slotNode(actionButton, back)} close={closable !== false && slotNode(closeButton, close)}>
      <div title={title}>
        <Text variant="header2" dataTestId="title-modal">
          {title}
        </Text>
      </div>
      {subheader}
    </WindowHeader>
  );
}
