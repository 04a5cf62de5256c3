/** What an automated run reads and sets of the page; outside one nothing changes them. */
export const uiTestFields = { lastPrinterName: '', bonusNeedVerification: false };
