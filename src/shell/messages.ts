/** What a page sends to the main process, one encoded line each. */
export type ToMain = ['call', id: number, name: string, values: unknown[]];

/** What the main process sends to a page, one encoded line each. */
export type FromMain =
  | ['answer', id: number, value: unknown]
  | ['failure', id: number, text: string]
  | ['event', name: string, values: unknown[]];
