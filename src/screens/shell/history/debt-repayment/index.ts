export { CommentBlock } from './CommentBlock.tsx';
export { type DebtRepaymentInfo, DebtRepaymentInfoModal } from './DebtRepaymentInfoModal.tsx';
export { DebtRepaymentInfoModalHeader } from './DebtRepaymentInfoModalHeader.tsx';
export { FailedDrawer, LoadingDrawer, OpenedDrawer } from './drawers.tsx';
export { InfoRow } from './InfoRow.tsx';
export { titleFor } from './title-for.ts';
