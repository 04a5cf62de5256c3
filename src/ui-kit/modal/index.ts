export { Modal, type ModalOptions } from './Modal.tsx';
export { BELOW_LEGACY_MODAL_BASE_Z_INDEX } from './stack.ts';
export { useModalExists } from './use-modal-exists.ts';
