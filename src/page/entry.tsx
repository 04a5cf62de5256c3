/*
 * Starts the till's page. Log sending, the shell in the registry and error reports come first,
 * then the input helpers, settings, updates, notifications and the listeners for payment stages,
 * language and crash messages. Last, the sales core starts in the retailapp element. Settings and
 * updates load in the background, so the steps after them must not count on either being ready.
 */
import { secondDisplayClient } from '#devices/second-display/page/second-display.ts';
import { startupMetric } from '#maintenance/metrics/page/metrics.ts';
import { provideNotifications } from '#maintenance/notifications/page/app-notify.tsx';
import { $stage } from '#payments/model/payment.ts';
import { startSalesCore } from '#sales-core/app.tsx';
import { describeWork } from '#sales-core/session/at-work.ts';
import { tellOfReceipt } from '#sales-core/tell-cashier.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { sendLog } from '#shared/logger/page/send-log.ts';
import { initLogUserActions } from '#shared/page/action-log.ts';
import { confirm } from '#shared/page/confirm.ts';
import { showCutTexts } from '#shared/page/cut-texts.ts';
import { hearMeantPresses } from '#shared/page/meant-presses.ts';
import { initializeSettings } from '#shared/page/settings/settings.ts';
import { makeRoomForKeyboard } from '#shared/page/touch-keyboard.ts';
import { registry } from '#shared/run/registry.ts';
import { areRequestsMocked } from '#shared/run/test-env.ts';
import { authTxt } from '#shared/texts/auth-txt.ts';
import { APP_LANGUAGE_CHANGE_EVENT } from '#shared/texts/texts.ts';
import { MIN_HEIGHT, MIN_WIDTH } from '#shared/window-size.ts';
import { encode } from '#shell/codec.ts';
import { sendText } from '#shell/page/channel.ts';
import { desktopShell, settleInShell } from '#shell/page/desktop-shell.ts';
import { onMessage } from '#shell/page/requests.ts';
import { startReports } from './error-reports.ts';
import { ApplicationProviders } from './providers.tsx';
import { pageTxt } from './texts.ts';
import { followUpdates } from './updates.ts';

sendLog((records) => sendText('log', encode(records)));
registry.desktopShell = desktopShell;
startReports();
startupMetric.mark('page_script_loaded');
window.addEventListener('load', () => startupMetric.mark('window_load'), { once: true });
initLogUserActions();
hearMeantPresses();
showCutTexts();
makeRoomForKeyboard();
settleInShell({
  minimumSize: { width: MIN_WIDTH, height: MIN_HEIGHT },
  // With no work at hand the left side is true and the reload needs no question. Only a busy till
  // gets to confirm, whose answer then decides.
  mayReload: () => !describeWork().isBusy || confirm(pageTxt('reload.loss'), pageTxt('reload.title')),
});
runInBackground(initializeSettings(), 'Настройки не загружены');
// Set here on its own, because the other globals come from a module that is imported later.
Object.assign(globalThis, { describeWork });
runInBackground(followUpdates(), 'Обновления не проверяются');
provideNotifications(ApplicationProviders);

// Hears of changes only, so the stage at the time of subscribing shows nothing. A thanks stage
// without isDemand is passed over too.
$stage.updates.watch((stage) => {
  if (stage.kind === 'thanks' && stage.isDemand) secondDisplayClient.showResult('success');
});

const nameWindow = () => {
  document.title = authTxt('login-ui.document-title');
};
// The title is looked up at the moment of the call, hence once now and again after each change of
// language.
nameWindow();
window.addEventListener(APP_LANGUAGE_CHANGE_EVENT, nameWindow);

onMessage('crash', () => {
  logger.error('Страница кассы перезагружена после сбоя');
  // It goes when he looks there, or with the next receipt.
  tellOfReceipt({ content: pageTxt('crash.check-last-sale') });
});

/** Gives the page the names that outside drivers rely on. */
async function offerGlobals() {
  // Imported on demand, so the ordinary start doesn't wait for this module to be evaluated.
  const { globals } = await import('./globals.ts');
  Object.assign(globalThis, globals);
}

const root = document.getElementById('retailapp')!;
if (areRequestsMocked) {
  // An automated run asks for them at once.
  await offerGlobals();
  // Runs after the await above, so the names are on globalThis before the first screen appears. In
  // the other branch the order is reversed.
  void startSalesCore(root);
} else {
  // Nobody else waits for what the first screen doesn't need.
  runInBackground(startSalesCore(root).then(offerGlobals), 'Имена для внешних программ не заданы');
}
