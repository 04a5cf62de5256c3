export * from '#screens/documents/deferred-receipts/index.ts';
