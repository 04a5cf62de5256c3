import { useEffect, useState } from 'react';
import { formatQuantity, parseDecimal } from '#shared/format/number.ts';
import { useLatest } from '#shared/page/hooks/useLatest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Checkbox, Notification, Text } from '#ui-kit/index.ts';
import type { HistoryAction, InformationItem } from '../dialogs/actions.ts';
import { CodesField } from '../dialogs/CodesField.tsx';
import { HistoryField } from '../dialogs/HistoryField.tsx';
import { HistoryReturnDialog } from '../dialogs/variants.tsx';
import { useHistoryList } from '../list/use-history-list.ts';
import { historyTxt } from '../texts.ts';
import styles from './ReturnDialog.module.css';

/** A row of a sale that can still come back. */
export interface ReturnableRow {
  readonly name: string;
  readonly unit?: string;
  readonly quantity: number;
  readonly isFractional: boolean;
  /** Marked pieces come back code by code. */
  readonly codes: readonly string[];
}

/** What comes back of a row. */
export interface ReturnedPart {
  readonly quantity: number;
  readonly codes: readonly string[];
}
export type ReturnedParts = ReadonlyMap<number, ReturnedPart>;

type Props = {
  title: string;
  rows: readonly ReturnableRow[];
  /** What the chosen parts cost, and how the money goes back. */
  reckon: (parts: ReturnedParts) => { sum: string; ways: readonly InformationItem[]; notice?: string };
  /** The row of a scanned product; nothing when this sale doesn't have it. */
  findRow: (code: string) => Promise<number | undefined>;
  onReturn: (parts: ReturnedParts) => Promise<void>;
  onClose: () => void;
};

const whole = ({ quantity, codes }: ReturnableRow): ReturnedPart => ({ quantity, codes });
const isCounted = ({ codes, quantity }: ReturnableRow) => codes.length > 0 && codes.length === quantity;

/** What comes back of a sale: by the arrows and the blank, or scan by scan. */
export function ReturnDialog({ title, rows, reckon, findRow, onReturn, onClose }: Props) {
  const [parts, setParts] = useState<ReturnedParts>(() => {
    const [only, ...others] = rows;
    // Of several pieces only the cashier knows which have come back.
    return new Map(only?.quantity === 1 && others.length === 0 ? [[0, whole(only)]] : []);
  });
  const [advice, setAdvice] = useState('');
  const list = useHistoryList(rows.length);
  const { focus } = list;
  useEffect(() => focus(0), [focus]);

  function put(index: number, part: ReturnedPart | undefined) {
    setAdvice('');
    setParts((before) => {
      const next = new Map(before);
      if (part) next.set(index, part);
      else next.delete(index);
      return next;
    });
  }

  async function scan(code: string) {
    const marked = rows.findIndex(({ codes }) => codes.includes(code));
    const index = marked < 0 ? await findRow(code) : marked;
    const row = index === undefined ? undefined : rows[index];
    if (index === undefined || !row) return setAdvice(historyTxt('sales-return.not-sold'));
    const { quantity = 0, codes = [] } = parts.get(index) ?? {};
    if (marked >= 0 && isCounted(row)) {
      if (!codes.includes(code)) put(index, { quantity: quantity + 1, codes: [...codes, code] });
    } else if (row.codes.length > 0 || row.isFractional) put(index, whole(row));
    else put(index, { quantity: Math.min(row.quantity, quantity + 1), codes });
  }
  const latestScan = useLatest(scan);
  useEffect(() => receiveScans((code) => void latestScan.current(code)), [latestScan]);

  function changeQuantity(index: number, text: string) {
    put(index, { quantity: parseDecimal(text, { precision: 3 }), codes: [] });
  }

  const chosen = new Map([...parts].filter(([, { quantity }]) => quantity > 0));
  const tooMuch = rows.find((row, index) => (parts.get(index)?.quantity ?? 0) > row.quantity);
  const { sum, ways, notice } = reckon(chosen);
  const isReady = chosen.size > 0 && !tooMuch;
  const actions: HistoryAction[] = [
    {
      label: isReady ? historyTxt('sales-return.do', { sum }) : historyTxt('sales-return.nothing'),
      testId: 'return-submit',
      shortcut: 'submit',
      disabled: !isReady,
      onClick: () => onReturn(chosen),
    },
  ];
  const all: HistoryAction = {
    label: historyTxt('sales-return.all'),
    shortcut: 'add',
    disabled: rows.length < 2,
    onClick: () => setParts(new Map(rows.map((row, index) => [index, whole(row)]))),
  };
  const warning = tooMuch
    ? historyTxt('sales-return.too-much', { name: tooMuch.name, quantity: formatQuantity(tooMuch.quantity) })
    : advice || notice;
  return (
    <HistoryReturnDialog
      id="sales-return"
      title={title}
      actions={actions}
      toolbarActions={all.disabled ? [] : [all]}
      information={isReady ? ways : []}
      onClose={onClose}
    >
      <Text className={styles.what}>{historyTxt('sales-return.what')}</Text>
      <ul className={styles.rows}>
        {rows.map((row, index) => {
          const part = parts.get(index);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the sale
            <li key={index} className={styles.row} data-test="return-row">
              {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys of the box inside */}
              <div className={styles.name} data-history-list-index={index} onKeyDown={list.handleKeyDown}>
                <Checkbox
                  ref={(element) => list.register(index, element)}
                  checked={part !== undefined}
                  onChange={(isBack) => put(index, isBack ? whole(row) : undefined)}
                >
                  <Text>{row.name}</Text>
                </Checkbox>
              </div>
              <div className={styles.part}>
                {part && isCounted(row) && row.codes.length > 1 && (
                  <CodesField
                    label={historyTxt('sales-return.codes', { name: row.name })}
                    placeholder={historyTxt('sales-return.codes-hint')}
                    removeLabel={historyTxt('sales-return.remove-code')}
                    codes={row.codes}
                    chosen={part.codes}
                    onChange={(codes) => put(index, { quantity: codes.length, codes })}
                    onUnknown={() => setAdvice(historyTxt('sales-return.not-sold'))}
                  />
                )}
                {part && row.codes.length === 0 && (row.quantity !== 1 || row.isFractional) && (
                  <HistoryField
                    label={historyTxt('sales-return.quantity', { name: row.name })}
                    hideLabel
                    decimal
                    testId="return-quantity"
                    value={formatQuantity(part.quantity)}
                    error={part.quantity > row.quantity ? '' : undefined}
                    onChange={(text) => changeQuantity(index, text)}
                  />
                )}
              </div>
              <span className={styles.left}>
                {row.quantity === 1 && !row.isFractional
                  ? `1 ${row.unit ?? ''}`
                  : historyTxt('sales-return.of', { quantity: formatQuantity(row.quantity), unit: row.unit ?? '' })}
              </span>
            </li>
          );
        })}
      </ul>
      {warning && (
        <Notification type="warning" dataTestId="return-notice">
          {warning}
        </Notification>
      )}
    </HistoryReturnDialog>
  );
}
