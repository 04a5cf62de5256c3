export { ConfirmDialog } from './ConfirmDialog.tsx';
export { Dialog } from './Dialog.tsx';
export { Lightbox } from './Lightbox.tsx';
export { Modal } from './Modal.tsx';
export { ModalSubmitButton } from './ModalSubmitButton.tsx';
export {
  Button,
  Container,
  OutlinePrimaryButton,
  PaymentInformationWithValue,
  Textarea,
  Title,
} from './parts.ts';
export { uiTxt } from './ui-txt.ts';
