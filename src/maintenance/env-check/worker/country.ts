/*
 * Asks a geolocation service for the country of the public address. Timeouts, bad statuses and
 * unreadable answers are logged and end as undefined, so the caller needs no handling of its own.
 */
import { logger } from '#shared/logger/logger.ts';
import { DEFAULT_RETAIL_SETTINGS } from '#shared/settings/defaults.ts';
import { limitedFetch } from '#shell/limited-fetch.ts';

const GEO_IP_DEFAULT_TIMEOUT_MS = 5000;

type Answer = { success?: boolean; country_code?: string };

/**
 * A code counts only along with success, and a blank one counts as none: " RU " gives "RU", while
 * "RU" without success gives undefined.
 */
export const parseGeoIpCountryCode = ({ success, country_code: code }: Answer): string | undefined =>
  (success && code?.trim()) || undefined;

/** The country of the workstation's public address. */
export async function checkCountry({
  timeoutMs = GEO_IP_DEFAULT_TIMEOUT_MS,
  url = DEFAULT_RETAIL_SETTINGS.geolocationUrl,
} = {}): Promise<string | undefined> {
  logger.info('Начата проверка страны');
  try {
    const response = await limitedFetch(url, { signal: AbortSignal.timeout(timeoutMs) });
    if (!response.ok) throw new Error(`Запрос завершился с ошибкой: ${response.status}`);
    const country = parseGeoIpCountryCode((await response.json()) as Answer);
    logger.info('Завершена проверка страны', country);
    return country;
  } catch (error) {
    logger.error('Проверка страны не удалась', error);
    return undefined;
  }
}
