export * from '#ui-kit/index.ts';
