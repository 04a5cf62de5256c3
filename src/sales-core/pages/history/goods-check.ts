/*
 * Builds HTML strings that are ready to be printed: a slip of plain lines and the goods check of a
 * sale. Both start with the same style sheet. goodsCheck gets its prices and quantities as
 * finished text from an opened operation, so it only escapes, lays out and joins them.
 */
import { historyTxt } from '#screens/shell/history/index.ts';
import { escapeHtml } from '#shared/utils/texts.ts';
import type { OpenOperation } from './open-operation.ts';

/**
 * The border rule matches a table body that follows another one, which parts goods, facts and
 * fiscal data.
 */
const STYLE = `
  body { margin: 0; font: 12px/1.35 "Helvetica Neue", Arial, sans-serif; }
  h1 { margin: 0 0 6px; font-size: 15px; }
  table { width: 100%; border-collapse: collapse; }
  td { padding: 2px 0; vertical-align: top; }
  td:last-child { padding-left: 8px; text-align: right; white-space: nowrap; }
  tbody + tbody { border-top: 1px solid; }
  small { display: block; }
  img { display: block; width: 30mm; margin: 8px auto 0; }`;

const cells = (left: string, right: string) => `<tr><td>${left}</td><td>${right}</td></tr>`;

/** A few lines for a customer as a page to be printed. */
export const plainSlip = (lines: readonly string[]) =>
  `<style>${STYLE}</style><p>${lines.map(escapeHtml).join('<br>')}</p>`;

/** The goods check of a sale as a page to be printed. */
export function goodsCheck(
  { title, positions, information, references, qrCodes }: OpenOperation,
  { store }: { store: string },
): string {
  const rows = positions.map(({ name, quantity, sum }) =>
    cells(`${escapeHtml(name)}<small>${escapeHtml(quantity)}</small>`, escapeHtml(sum)),
  );
  const facts = information.map(({ label, value }) => cells(escapeHtml(label), escapeHtml(String(value))));
  // Line breaks are replaced after escaping: the other way round, the inserted break tags would be
  // escaped too and printed as text.
  const fiscal = references.map((reference) =>
    cells(
      reference.fiscalDateTime,
      escapeHtml(historyTxt('goods-check.fiscal', { ...reference })).replaceAll('\n', '<br>'),
    ),
  );
  const codes = qrCodes.map((picture) => `<img src="${picture}" alt="">`);
  return `<style>${STYLE}</style>
    <h1>${escapeHtml(historyTxt('goods-check.title'))}</h1>
    <p>${escapeHtml(store)}<br>${escapeHtml(title)}</p>
    <table><tbody>${rows.join('')}</tbody><tbody>${facts.join('')}</tbody><tbody>${fiscal.join('')}</tbody></table>
    ${codes.join('')}`;
}
