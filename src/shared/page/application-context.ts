import type { ApplicationContext } from '#shared/domain/context.ts';

/**
 * What the sales core shares with the page: the signed-in workstation and the receipt being sold. Ask at each use and
 * keep no copy: at sign-out the context is gone, and another shop may sign in.
 */
class ApplicationContextService {
  ac: ApplicationContext | undefined;
  /** The receipt's room knows what `getState()` answers. */
  receiptReducer: { getState(): unknown } | undefined;

  getApplicationContext() {
    return this.ac;
  }

  updateApplicationContext(ac: ApplicationContext | undefined) {
    this.ac = ac;
  }

  setReducer(reducer: { getState(): unknown }) {
    this.receiptReducer = reducer;
  }
}

export const applicationContextService = new ApplicationContextService();
