/** For the window that stands over all others and keeps nobody from his work. */
export const IDLE_WINDOW: object = { 'data-idle': '' };

/** A question that waits for its answer, or something half typed. */
export const hasWaitingWindow = () => document.querySelector('[role="dialog"]:not([data-idle])') !== null;

/** For the way out of a page, which nobody may leave while the page is at work. */
export const wayOut = (isClosed = false): object => (isClosed ? { 'data-closed-way': '' } : {});

export const isPageAtWork = () => document.querySelector('[data-closed-way]') !== null;
