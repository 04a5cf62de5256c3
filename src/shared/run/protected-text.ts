import type { Channel } from '#bus/contract.ts';

/** Texts that a page keeps in its own storage, but that only this user of this workstation may read. */
export interface ProtectedTextOperations {
  /** The name of the field keeps the text out of every log. */
  protect(text: { secret: string }): string;
  /** Fails for a text that was protected elsewhere. */
  reveal(protectedText: string): string;
}

export const PROTECTED_TEXT_BUS_CHANNEL: Channel<ProtectedTextOperations> = 'protectedTextBus';
