/*
 * Presets the kit's modal header: closable, with no action button.
 */
import { ModalHeader } from '#ui-kit/modal/ModalHeader.tsx';

export const DebtRepaymentInfoModalHeader = (props: { title: string; onClose: () => void }) => (
  <ModalHeader {...props} closable actionButton={null} />
);
