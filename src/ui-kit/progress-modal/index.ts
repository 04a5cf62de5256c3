export { PROGRESS_MODAL_STATUS, ProgressModal, type ProgressModalStatus } from './ProgressModal.tsx';
