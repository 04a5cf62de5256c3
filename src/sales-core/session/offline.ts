import { checkConnection } from './connection.ts';

/** Works without the network although it is there, for tries: no request to the service leaves the page. */
function setOffline(isOffline: boolean) {
  Object.assign(globalThis, { isOffline });
  checkConnection();
}

/** Puts the two ways there and back on the page. */
export function offerOffline() {
  const ways = { offline: () => setOffline(true), online: () => setOffline(false) };
  Object.assign(globalThis, { doOffline: ways.offline, doOnline: ways.online });
  for (const [button, way] of Object.entries(ways)) {
    document.querySelector(`[data-test="${button}"]`)?.addEventListener('click', way);
  }
}
