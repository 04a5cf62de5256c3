export * as fiscalCalls from '#fiscal/page/calls.ts';
export { frdriverTxt } from '#fiscal/page/texts.ts';
