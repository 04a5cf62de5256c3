/** A document on its way to a printer: the text of a page, or the address of one. */
export type PrintJob = {
  printer: string;
  document: { html: string } | { address: string };
  /** Millimetres; absent on sheets. */
  tapeWidth?: number;
};
