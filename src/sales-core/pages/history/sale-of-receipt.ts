import type { PageProps } from '../page-props.ts';

let wanted: string | undefined;

/** Opens the sale whose receipt has this code. */
export function openSaleOfReceipt(openPage: PageProps['openPage'], code: string) {
  wanted = code;
  openPage('HistoryPage');
}

/** The code that has led to the history, once. */
export function takeWantedReceipt(): string | undefined {
  const code = wanted;
  wanted = undefined;
  return code;
}
