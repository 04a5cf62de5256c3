import type { CallMeta } from './meta.ts';

/** A call on its way to a worker; the answer carries the same sub-channel and number. */
export interface CallMessage {
  ch: string;
  callId: number;
  args: unknown[];
  meta?: CallMeta;
}

export interface AnswerMessage {
  ch: string;
  callId: number;
  result?: unknown;
  error?: unknown;
}
