export { ExpenseReceipt } from './ExpenseReceipt.tsx';
export { formatFormData, getReceiptSum } from './model/form-data.ts';
