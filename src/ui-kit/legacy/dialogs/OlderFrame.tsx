import type { ComponentPropsWithoutRef } from 'react';
import { ModalFrame } from '../../modal/ModalFrame.tsx';
import { ModalStackRegistration } from '../../modal/ModalStackRegistration.tsx';
import { useModalStack } from '../../modal/use-modal-stack.ts';

const BASE_Z_INDEX = 999;

type Props = ComponentPropsWithoutRef<'div'> & { onClose?: () => void; closeByOutsideClick?: boolean };

/** The window of the older screens: on the stack with all the others, open as long as it is shown. */
export function OlderFrame({ onClose, closeByOutsideClick, ...container }: Props) {
  const { id, zIndex, handleClose } = useModalStack({ open: true, onClose });
  return (
    <>
      <ModalStackRegistration id={id} baseZIndex={BASE_Z_INDEX} />
      <ModalFrame
        {...container}
        trapId={id}
        zIndex={zIndex}
        onOverlayPress={closeByOutsideClick ? handleClose : undefined}
      />
    </>
  );
}
