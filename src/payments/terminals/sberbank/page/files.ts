/*
 * Swaps the terminal's component files from the page, and back again. One toggle asks the main
 * process over the bus whether a backup exists, has the choice confirmed, and calls for the
 * restore or the update. When that fails, it offers a restart.
 */
import { logger } from '#shared/logger/logger.ts';
import { confirm } from '#shared/page/confirm.ts';
import { restart } from '#shared/run/registry.ts';
import { createTxt } from '#shared/texts/texts.ts';
import { sberbankBusClient } from './driver.ts';

/**
 * Two questions come before a swap and two after one that failed; both languages need the same
 * keys.
 */
export const driverTxt = createTxt({
  ru: {
    'sbrf-driver-installer.install-confirmation-prompt':
      'Заменить программу терминала той, что поставляется с кассой? Прежняя сохранится, и её можно будет вернуть.',
    'sbrf-files.cancel-driver-installation-confirmation': 'Вернуть прежнюю программу терминала?',
    'sbrf-files.restart-required-update-message':
      'Программу терминала не удалось заменить: возможно, она занята. Перезапустить кассу, чтобы повторить?',
    'sbrf-files.restart-app-restore-driver-message':
      'Прежнюю программу терминала не удалось вернуть: возможно, она занята. Перезапустить кассу, чтобы повторить?',
  },
  uz: {
    'sbrf-driver-installer.install-confirmation-prompt':
      'Terminal dasturi kassa bilan birga keladiganiga almashtirilsinmi? Avvalgisi saqlanadi va uni qaytarish mumkin.',
    'sbrf-files.cancel-driver-installation-confirmation': 'Terminalning avvalgi dasturi qaytarilsinmi?',
    'sbrf-files.restart-required-update-message':
      'Terminal dasturini almashtirib boʻlmadi: u band boʻlishi mumkin. Takrorlash uchun kassa qayta ishga tushirilsinmi?',
    'sbrf-files.restart-app-restore-driver-message':
      'Terminalning avvalgi dasturini qaytarib boʻlmadi: u band boʻlishi mumkin. Takrorlash uchun kassa qayta ishga tushirilsinmi?',
  },
});

const { isReplaceable, hasBackup, restore, update } = sberbankBusClient;

/** The component's files: those that come with this system take the place of the installed ones, and back again. */
export const sbrfFiles = {
  isReplaceable,
  hasBackup,
  restore,
  update,
  // Declining the first question changes nothing and ends without an error.
  async toggleOrRestart() {
    // A backup stands for replaced files: `update` makes it and `restore` removes it at the end.
    // It is read once, before anything changes, because a failed update may already have put the
    // old files back. A failure of this call itself reaches the caller.
    const isReplaced = await hasBackup();
    try {
      if (isReplaced) {
        if (confirm(driverTxt('sbrf-files.cancel-driver-installation-confirmation'))) await restore();
      } else if (confirm(driverTxt('sbrf-driver-installer.install-confirmation-prompt'))) await update();
    } catch (failure) {
      // The failure stops here: it is logged, and the caller's promise still resolves.
      logger.error('Программа терминала не заменена', failure);
      // Chosen by what was attempted: with a backup it was the restore, without one the update.
      const question = isReplaced
        ? 'sbrf-files.restart-app-restore-driver-message'
        : 'sbrf-files.restart-required-update-message';
      if (confirm(driverTxt(question))) restart();
    }
  },
};
