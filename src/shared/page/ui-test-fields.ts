/** What an automated run reads of the page, which does nothing outside then. */
export const uiTestFields = { lastPrinterName: '' };
