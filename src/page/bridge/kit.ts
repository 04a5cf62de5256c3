export * from '#ui-kit/index.ts';
export { Modal as OlderModal } from '#ui-kit/legacy/dialogs/index.ts';
export { CardPage } from '#ui-kit/widgets/frames/index.ts';
