// Apart from what drives the devices: the seeded days run that without a browser.
export { NATIVE_MAKERS, type NativeMaker } from '#fiscal/page/native/makers.ts';
export { NativeRegisterModal } from '#fiscal/page/native/modal.tsx';
export { FRSettings } from '#fiscal/page/settings-view.tsx';
export { VikiPrintModal } from '#fiscal/page/viki/modal.tsx';
export { VikiFRSettings } from '#fiscal/page/viki/settings.tsx';
export * as pinpadSettings from '#payments/terminals/connect/index.ts';
