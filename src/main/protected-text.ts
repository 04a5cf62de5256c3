/*
 * Lets the page turn a secret into protected text and back over the bus. Both calls open the
 * protection of the same userdata folder, and their errors travel to the caller serialized.
 */
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { PROTECTED_TEXT_BUS_CHANNEL } from '#shared/run/protected-text.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { openTextProtection } from '#shell/node/protected-text.ts';

export const protectedTextBus = createBus(
  PROTECTED_TEXT_BUS_CHANNEL,
  {
    protect: async ({ secret }) => (await openTextProtection(getUserdataPath())).protect(secret),
    reveal: async (protectedText) => (await openTextProtection(getUserdataPath())).reveal(protectedText),
  },
  createWindowTransport(),
  { serializeErrors: true },
);
