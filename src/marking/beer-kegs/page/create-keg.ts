/*
 * Stores a new keg on the register and then tells the tap service about it. The write is awaited
 * and its failure reaches the caller, while the message to the service runs in the background and
 * reports its own outcome to the cashier.
 */
import type { TapConnectRequest } from '#api/clients/beer-kegs.ts';
import { beerKegsClient } from '#api/page/clients.ts';
import { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { parseTypedDay } from '#shared/utils/dates.ts';
import { showAlert } from '#ui-kit/alert/index.ts';
import { beerKegsDao } from '../keg-dao.ts';
import { type NewKeg, toTapConnection } from '../tap-connection.ts';
import { beerKegsTxt } from '../texts.ts';

/** In milliseconds: nothing is left to do about it. */
const READING = 8000;

async function connectTap(request: TapConnectRequest) {
  try {
    const isTold = await beerKegsClient.tapConnect(request);
    if (!isTold) showAlert({ type: 'info', duration: READING, content: beerKegsTxt('create-keg.told-later') });
  } catch (failure) {
    // Caught here, since the caller has long moved on: the keg is already stored, so the cashier
    // only learns the reason.
    logger.error('Сервис не принял подключение кеги', failure);
    showAlert({ type: 'error', content: beerKegsTxt('create-keg.not-told', { reason: wordsForCashier(failure) }) });
  }
}

/** Keeps a new keg. What becomes of the message to the service changes nothing at it. */
export async function createKeg(keg: NewKeg): Promise<void> {
  const expired = keg.expired ? parseTypedDay(keg.expired) : undefined;
  // Thrown before the write, so a day that can't be parsed leaves no keg behind. An empty field is
  // allowed and is stored as an empty string.
  if (keg.expired && !expired) throw new Error(`Такого дня нет: ${keg.expired}`);
  const { mark: markCode, validationStatus, volume, note, open, productId } = keg;
  await beerKegsDao.write({
    markCode,
    validationStatus,
    volume,
    note,
    open,
    expired: expired ? String(expired) : '',
    productId,
  });
  // These kegs are stored like the others, but the service is sent nothing about them.
  if (keg.markType === MarkType.BEER_NON_ALCOHOL || isBeerKzEnabledForKz()) return;
  runInBackground(connectTap(toTapConnection(keg, expired)), 'Сервис не узнал о кеге');
}
