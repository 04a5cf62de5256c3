import type { ApplicationContext } from '#shared/domain/context.ts';

interface ReceiptReducer {
  /** What this answers is known to the receipt's room. */
  getState(): unknown;
  subscribe?(listener: () => void): () => void;
}

/**
 * What the sales core shares with the page: the signed-in workstation and the receipt being sold. Ask at each use and
 * keep no copy: at sign-out the context is gone, and another shop may sign in.
 */
class ApplicationContextService {
  ac: ApplicationContext | undefined;
  receiptReducer: ReceiptReducer | undefined;

  getApplicationContext() {
    return this.ac;
  }

  updateApplicationContext(ac: ApplicationContext | undefined) {
    this.ac = ac;
  }

  setReducer(reducer: ReceiptReducer) {
    this.receiptReducer = reducer;
  }
}

export const applicationContextService = new ApplicationContextService();
