import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { isNoRoom } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { updateAppTxt } from '../texts.ts';

/** Whoever has asked for a new version hears why it doesn't come. */
export function tellFailedUpdate(failure: unknown): void {
  logger.error('Обновление не удалось', failure);
  showAlert({ type: 'error', content: updateAppTxt(isNoRoom(failure) ? 'update-app.no-room' : 'update-app.failed') });
}
