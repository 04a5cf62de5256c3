import { onlineStatusService } from '#page/bridge/api.ts';
import { runInBackground } from '#shared/logger/logger.ts';

/** Works without the network although it is there, for tries: no request to the service leaves the page. */
function setOffline(isOffline: boolean) {
  Object.assign(globalThis, { isOffline });
  runInBackground(onlineStatusService.checkStatus(), 'Проверка связи с сервисом не удалась');
}

const ways = { offline: () => setOffline(true), online: () => setOffline(false) };
Object.assign(globalThis, { doOffline: ways.offline, doOnline: ways.online });
for (const [button, way] of Object.entries(ways)) {
  document.querySelector(`[data-test="${button}"]`)?.addEventListener('click', way);
}
