import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { DeviceNotFound, FRDriverException } from '../../errors.ts';
import { vikiTxt } from './texts.ts';

const PREFIX = 'Ошибка VikiDriver.';

/** The service's own words with its code, on lines of their own; nothing for a failure without a code. */
export function getVikiDriverErrorMessage(error: unknown): string | undefined {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: string };
  if (typeof code !== 'number') return undefined;
  const words = (message ?? '').replace(new RegExp(`^${code}(\\s+|$)`), '').trim();
  return words.startsWith(PREFIX) ? words : `${PREFIX}\n${code}${words && ` ${words}`}`;
}

/** The text for a printer that the service can't find; nothing for a failure that speaks for itself. */
export function mapCustomErrorMessage(error: unknown): string | undefined {
  const isUnreachable = error === DeviceNotFound || error instanceof FRDriverException;
  return isUnreachable ? vikiTxt('kkt-connection-progress.connection-error') : undefined;
}

export const connectionErrorText = (error: Error): string =>
  mapCustomErrorMessage(error) ?? getVikiDriverErrorMessage(error) ?? wordsForCashier(error);
