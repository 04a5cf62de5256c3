import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { formatQuantity, parseDecimal } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Checkbox, Notification, Text } from '#ui-kit/index.ts';
import type { HistoryAction, InformationItem } from '../dialogs/actions.ts';
import { CodesField } from '../dialogs/CodesField.tsx';
import { HistoryField } from '../dialogs/HistoryField.tsx';
import { InformationTable } from '../dialogs/parts.tsx';
import { HistoryReturnDialog } from '../dialogs/variants.tsx';
import { useHistoryList } from '../list/use-history-list.ts';
import { historyTxt } from '../texts.ts';
import styles from './ReturnDialog.module.css';
import {
  addScanned,
  byCodes,
  isDivisible,
  isMeasured,
  type ReturnableRow,
  type ReturnedPart,
  type ReturnedParts,
  type ScannedGoods,
  ticked,
  tooMuchText,
} from './scanned-part.ts';

type Props = {
  title: string;
  rows: readonly ReturnableRow[];
  /** What the chosen parts cost, and how the money goes back. */
  reckon: (parts: ReturnedParts) => {
    sum: string;
    ways: readonly InformationItem[];
    /** What isn't `cash` goes back elsewhere. */
    isRecorded?: boolean;
    cash?: string;
    notice?: string;
  };
  findScanned: (code: string) => Promise<ScannedGoods>;
  onReturn: (parts: ReturnedParts) => Promise<unknown>;
  onClose: () => void;
};

type Chosen = {
  readonly parts: ReturnedParts;
  /** Why the last scan was refused. */
  readonly advice?: string;
  /** What was ticked or scanned last, and gets the next key: another scan of the same row leads there anew. */
  readonly awaited?: { readonly row: number };
};

/** What comes back of a sale: by the arrows and the blank, or scan by scan. */
export function ReturnDialog({ title, rows, reckon, findScanned, onReturn, onClose }: Props) {
  const [{ parts, advice, awaited }, setChosen] = useState<Chosen>(() => {
    const [only, ...others] = rows;
    // Of several pieces only the cashier knows which have come back.
    const isClear = only?.quantity === 1 && others.length === 0;
    return { parts: new Map(isClear ? [[0, { ...ticked(only), isGuess: true }]] : []) };
  });
  const list = useHistoryList(rows.length);
  const quantities = useHistoryList(rows.length);
  const id = useId();
  const { focus } = list;
  const { focus: focusQuantity } = quantities;
  const submitRef = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    focus(awaited?.row ?? 0);
    // Of several pieces the next key says how many.
    if (awaited) focusQuantity(awaited.row);
  }, [focus, focusQuantity, awaited]);
  const goOn = () => submitRef.current?.click();
  /** On a row that is chosen; the blank takes it out again. */
  function goOnByEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.ctrlKey) return;
    event.preventDefault();
    event.stopPropagation();
    goOn();
  }

  function put(index: number, part: ReturnedPart | undefined) {
    setChosen((before) => {
      const next = new Map(before.parts);
      if (part) next.set(index, part);
      else next.delete(index);
      return { ...before, parts: next, advice: undefined };
    });
  }

  async function scan(code: string) {
    // Enter pays nothing back until the code has turned out to be of this sale.
    setChosen((before) => ({ ...before, parts: new Map([...before.parts].filter(([, { isGuess }]) => !isGuess)) }));
    const found = await findScanned(code).catch(wordsForCashier);
    if (typeof found === 'string') return setChosen((before) => ({ ...before, advice: found }));
    // The scan before may not be drawn yet.
    setChosen((before) => {
      const answer = addScanned(rows, before.parts, code, found);
      if (typeof answer === 'string') return { ...before, advice: answer };
      return { parts: answer.parts, awaited: { row: answer.scanned } };
    });
  }
  const latestScan = useLatest(scan);
  useEffect(() => receiveScans((code) => void latestScan.current(code)), [latestScan]);

  function changeQuantity(index: number, text: string) {
    put(index, { quantity: parseDecimal(text, { precision: 3 }), codes: rows[index]!.codes });
  }

  const chosen = new Map([...parts].filter(([, { quantity }]) => quantity > 0));
  const tooMuch = rows.find((row, index) => (parts.get(index)?.quantity ?? 0) > row.quantity);
  const { sum, ways, isRecorded, cash, notice } = reckon(chosen);
  const submitText = !isRecorded ? 'sales-return.do' : cash ? 'sales-return.pay-out' : 'sales-return.record';
  const isReady = chosen.size > 0 && !tooMuch;
  const actions: HistoryAction[] = [
    {
      label: isReady ? historyTxt(submitText, { sum, cash }) : historyTxt('sales-return.nothing'),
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
    onClick: () => setChosen({ parts: new Map(rows.map((row, index) => [index, ticked(row)])), awaited }),
  };
  const warning = tooMuch ? tooMuchText(tooMuch) : (advice ?? notice);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the outcome takes of the window's height, the rows lose
  useLayoutEffect(() => {
    document.activeElement?.closest('li')?.scrollIntoView({ block: 'nearest' });
  }, [warning, isReady]);
  return (
    <HistoryReturnDialog
      id="sales-return"
      title={title}
      actions={actions}
      actionButtonProps={{ ref: submitRef }}
      toolbarActions={all.disabled ? [] : [all]}
      outcome={
        <>
          {warning && (
            <Notification type="warning" dataTestId="return-notice">
              {warning}
            </Notification>
          )}
          <InformationTable information={isReady ? ways : []} />
        </>
      }
      onClose={onClose}
    >
      <Text className={styles.what}>{historyTxt('sales-return.what')}</Text>
      <ul className={styles.rows}>
        {rows.map((row, index) => {
          const part = parts.get(index);
          const isCounted = part && isMeasured(row);
          const left = { quantity: formatQuantity(row.quantity), unit: row.unit ?? '' };
          return (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the box inside has the keys
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the sale
              key={index}
              className={styles.row}
              data-test="return-row"
              onClick={({ target, currentTarget }) => {
                // Beside the box and its name. In a chosen row that is a slip of who aims at the quantity.
                if (part || (target as Element).closest('label')) return;
                focus(index);
                currentTarget.querySelector('label')!.click();
              }}
            >
              {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys of the box inside */}
              <div
                data-history-list-index={index}
                onKeyDownCapture={(event) => part && goOnByEnter(event)}
                onKeyDown={list.handleKeyDown}
              >
                <Checkbox
                  ref={(element) => list.register(index, element)}
                  id={`${id}-${index}`}
                  checked={part !== undefined}
                  onChange={(isBack) => {
                    put(index, isBack ? ticked(row) : undefined);
                    if (isBack) setChosen((before) => ({ ...before, awaited: { row: index } }));
                  }}
                >
                  <Text>
                    {row.name}
                    {row.tap && <small className={styles.tap}>{row.tap}</small>}
                  </Text>
                </Checkbox>
              </div>
              {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrows of the number inside */}
              <div
                className={styles.part}
                data-history-list-index={index}
                onKeyDown={(event) => isCounted && event.key.startsWith('Arrow') && list.handleKeyDown(event)}
              >
                {part && !isCounted && isDivisible(row) && (
                  <CodesField
                    label={historyTxt('sales-return.codes', { name: row.name })}
                    placeholder={historyTxt('sales-return.codes-hint')}
                    removeLabel={historyTxt('sales-return.remove-code')}
                    codes={row.codes}
                    chosen={part.codes}
                    onChange={(codes) => put(index, byCodes(row, codes))}
                    onUnknown={() => setChosen({ parts, awaited, advice: historyTxt('sales-return.not-sold') })}
                  />
                )}
                {isCounted && (
                  <HistoryField
                    label={historyTxt('sales-return.quantity', { name: row.name })}
                    hideLabel
                    decimal={row.isFractional || !Number.isInteger(row.quantity)}
                    testId="return-quantity"
                    inputRef={(element) => quantities.register(index, element)}
                    value={formatQuantity(part.quantity)}
                    error={part.quantity > row.quantity ? '' : undefined}
                    onChange={(text) => changeQuantity(index, text)}
                    // Of several goods more may come back: it ends the number, and the next one pays.
                    onSubmit={rows.length > 1 ? () => submitRef.current?.focus() : goOn}
                  />
                )}
              </div>
              <label className={styles.left} htmlFor={`${id}-${index}`}>
                {isDivisible(row)
                  ? // The unit stands right behind the number that is typed.
                    historyTxt(isCounted ? 'sales-return.unit-of' : 'sales-return.of', left)
                  : `${left.quantity} ${left.unit}`}
              </label>
              <label className={styles.price} htmlFor={`${id}-${index}`}>
                {historyTxt('sales-return.price', { price: priceInText(row.price) })}
              </label>
            </li>
          );
        })}
      </ul>
    </HistoryReturnDialog>
  );
}
