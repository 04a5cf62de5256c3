export * as fiscalCalls from '#fiscal/page/calls.ts';
export { isRegisterBusy } from '#fiscal/page/calls.ts';
export { findRegister, reopenRegister } from '#fiscal/page/connection.ts';
export { isRegistered, leavesDoubt } from '#fiscal/page/epos/errors.ts';
export { frdriverTxt } from '#fiscal/page/texts.ts';
