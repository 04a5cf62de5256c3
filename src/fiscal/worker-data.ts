/** What the fiscal worker is started with: the settings of that moment. */
export interface FrWorkerData {
  country?: 'ru' | 'kz' | 'uz';
  piritPassword?: string;
  /** The file that shows the paper of the test register; with it the register keeps its memory over a restart. */
  testRegisterPaper?: string;
  /** Where failed commands are reported. */
  errorReportUrl?: string;
}
