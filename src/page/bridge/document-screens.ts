export * from '#screens/documents/advance/index.ts';
export * from '#screens/documents/customer-order/index.ts';
export * from '#screens/documents/debt-repayment/index.ts';
export * from '#screens/documents/deferred-receipts/index.ts';
export * from '#screens/documents/expense-receipt/index.ts';
export * from '#screens/documents/orders/index.ts';
