/*
 * Keeps the sign-in between starts as one file of protected JSON in the userdata folder. Saving
 * turns the record into JSON and then protects it; loading goes the opposite way, so both must
 * open the protection of the same folder.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SAVED_SIGN_IN_BUS_CHANNEL } from '#api/saved-sign-in.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { removeFile, writeWhole } from '#shell/node/files.ts';
import { openTextProtection } from '#shell/node/protected-text.ts';

const path = () => join(getUserdataPath(), 'sign-in');

/** Keeps the token where only this user of this workstation can read it. */
export const savedSignInBus = createBus(
  SAVED_SIGN_IN_BUS_CHANNEL,
  {
    // Null means either that nothing was saved or that the file can't be read, revealed or parsed.
    // The second case is logged and the file stays, so a failure here doesn't stop the sign-in
    // page.
    async load() {
      if (!existsSync(path())) return null;
      try {
        const { reveal } = await openTextProtection(getUserdataPath());
        return JSON.parse(reveal(readFileSync(path(), 'utf8')));
      } catch (error) {
        logger.error('Сохранённый вход не читается: кассир войдёт заново', error);
        return null;
      }
    },
    async save(signIn) {
      const { protect } = await openTextProtection(getUserdataPath());
      writeWhole(path(), protect(JSON.stringify(signIn)));
    },
    forget: () => removeFile(path()),
  },
  createWindowTransport(),
  { serializeErrors: true },
);
