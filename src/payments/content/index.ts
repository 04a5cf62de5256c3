export { Cash, type CashProps, type CashRef } from './Cash.tsx';
export { LastPaid } from './LastPaid.tsx';
export { type EarlyEntry, PaymentContent } from './PaymentContent.tsx';
export { PaymentTypeIcon } from './PaymentTypeIcon.tsx';
