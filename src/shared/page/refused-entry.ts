/** On a field that shows what was typed, tells why it can't be, and has not taken it. */
export const refusedEntry = (isRefused: boolean) => (isRefused ? { 'data-refused': '' } : {});

/** On a button that ends its window with what stands in the fields. */
export const FINISHES = { 'data-finishes': '' };

/** The field that has to be put right first: in the window of this element, or anywhere on the page. */
export const refusedFieldAround = (element?: Element): HTMLElement | null =>
  (element?.closest('[data-modal-container]') ?? document).querySelector<HTMLElement>('[data-refused]');
