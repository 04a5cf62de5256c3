/** One hour. */
export const posStateInterval = 60 * 60 * 1000;

/** What the page sets going once the sales application has started. */
export type AfterInitialize = {
  isUiTest: boolean;
  startDiagnostic(): void;
  reconnectDisplay(): void;
  onlineStatus: {
    addOnlineStatusListener(callback: (isOnline: boolean) => void): void;
    addOnlineStatusInterval(callback: (isOnline: boolean) => void, period: number): void;
    start(): void;
  };
  /** Sends what was asked for while the service was out of reach. */
  retrySend(): void;
  sendPosState(flags?: unknown): void;
  /** Calls the listener at once and after each change. */
  watchFlags(listener: (flags: unknown) => void): void;
};

/** Gives the function that the sales application calls when it has started, perhaps more than once. */
export function createAfterInitializeApplication({
  isUiTest,
  startDiagnostic,
  reconnectDisplay,
  onlineStatus,
  retrySend,
  sendPosState,
  watchFlags,
}: AfterInitialize) {
  let analyticsInitialized = false;

  function initializeAnalytics() {
    onlineStatus.addOnlineStatusListener((isOnline) => {
      if (isOnline) retrySend();
    });
    onlineStatus.addOnlineStatusInterval((isOnline) => {
      if (isOnline) sendPosState();
    }, posStateInterval);
    onlineStatus.start();
    watchFlags(sendPosState);
  }

  return function afterInitializeApplication() {
    startDiagnostic();
    reconnectDisplay();
    if (isUiTest) return;
    if (!analyticsInitialized) initializeAnalytics();
    analyticsInitialized = true;
    sendPosState();
  };
}
