import { existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SAVED_SIGN_IN_BUS_CHANNEL } from '#api/saved-sign-in.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { openTextProtection } from '#shell/node/protected-text.ts';

const path = () => join(getUserdataPath(), 'sign-in');

/** Keeps the token where only this user of this workstation can read it. */
export const savedSignInBus = createBus(
  SAVED_SIGN_IN_BUS_CHANNEL,
  {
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
      writeFileSync(`${path()}.tmp`, protect(JSON.stringify(signIn)), { mode: 0o600, flush: true });
      renameSync(`${path()}.tmp`, path());
    },
    forget: () => rmSync(path(), { force: true }),
  },
  createWindowTransport(),
  { serializeErrors: true },
);
