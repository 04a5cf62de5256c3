import '#discounts/index.ts';
import { startupMetric } from '#maintenance/metrics/page/metrics.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { sendLog } from '#shared/logger/page/send-log.ts';
import { initLogUserActions } from '#shared/page/action-log.ts';
import { initializeSettings } from '#shared/page/settings/settings.ts';
import { registry } from '#shared/run/registry.ts';
import { MIN_HEIGHT, MIN_WIDTH } from '#shared/window-size.ts';
import { encode } from '#shell/codec.ts';
import { sendText } from '#shell/page/channel.ts';
import { desktopShell, settleInShell } from '#shell/page/desktop-shell.ts';
import { onMessage } from '#shell/page/requests.ts';
import { showAlert } from '#ui-kit/index.ts';
import { pageTxt } from './texts.ts';
import { bridge } from './wire.ts';

sendLog((records) => sendText('log', encode(records)));
registry.desktopShell = desktopShell;
startupMetric.mark('page_script_loaded');
window.addEventListener('load', () => startupMetric.mark('window_load'), { once: true });
initLogUserActions();
settleInShell({ minimumSize: { width: MIN_WIDTH, height: MIN_HEIGHT } });
runInBackground(initializeSettings(), 'Настройки не загружены');
Object.assign(globalThis, bridge);

onMessage('crash', () => {
  logger.error('Страница кассы перезагружена после сбоя');
  showAlert({ type: 'warning', content: pageTxt('crash.check-last-sale') });
});

// Its modules read the globals as they load.
import('#sales-core/app.tsx')
  .then(({ startSalesCore }) => startSalesCore(document.getElementById('retailapp')!))
  .catch((failure) => logger.error('Касса не запустилась', failure));
