export * as fiscalCalls from '#fiscal/page/calls.ts';
export { findRegister, reopenRegister } from '#fiscal/page/connection.ts';
export { NATIVE_MAKERS, type NativeMaker } from '#fiscal/page/native/makers.ts';
export { NativeRegisterModal } from '#fiscal/page/native/modal.tsx';
export { FRSettings } from '#fiscal/page/settings-view.tsx';
export { frdriverTxt } from '#fiscal/page/texts.ts';
export { VikiPrintModal } from '#fiscal/page/viki/modal.tsx';
export { VikiFRSettings } from '#fiscal/page/viki/settings.tsx';
