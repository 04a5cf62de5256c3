/** A question that the main process asks over a page. */
export type MessageBox = {
  title: string;
  message: string;
  buttons: readonly string[];
  /** The button that Enter presses. */
  defaultId: number;
  /** What Escape answers, and a page that ends. */
  cancelId: number;
  /** The address of a picture. */
  icon?: string;
};
