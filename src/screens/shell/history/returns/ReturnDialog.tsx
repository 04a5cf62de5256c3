import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Notification, Text } from '#ui-kit/index.ts';
import type { HistoryAction, InformationItem } from '../dialogs/actions.ts';
import { InformationTable } from '../dialogs/parts.tsx';
import { HistoryReturnDialog } from '../dialogs/variants.tsx';
import { useHistoryList } from '../list/use-history-list.ts';
import { historyTxt } from '../texts.ts';
import styles from './ReturnDialog.module.css';
import { ReturnRow } from './ReturnRow.tsx';
import {
  addScanned,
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
  const { focus } = list;
  const { focus: focusQuantity } = quantities;
  const submitRef = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    focus(awaited?.row ?? 0);
    // Of several pieces the next key says how many.
    if (awaited) focusQuantity(awaited.row);
  }, [focus, focusQuantity, awaited]);
  const goOn = () => submitRef.current?.click();

  function put(index: number, part: ReturnedPart | undefined, next?: Chosen['awaited']) {
    setChosen((before) => {
      const after = new Map(before.parts);
      if (part) after.set(index, part);
      else after.delete(index);
      return { parts: after, awaited: next ?? before.awaited };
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
  // What the outcome takes of the window's height, the rows lose.
  useLayoutEffect(() => {
    document.activeElement?.closest('li')?.scrollIntoView({ block: 'nearest' });
  });
  return (
    <HistoryReturnDialog
      id="sales-return"
      title={title}
      actions={actions}
      actionButtonProps={{ ref: submitRef, size: 'medium' }}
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
        {[...rows.entries()].map(([place, row]) => (
          <ReturnRow
            key={place}
            row={row}
            part={parts.get(place)}
            boxRef={(element) => list.register(place, element)}
            quantityRef={(element) => quantities.register(place, element)}
            onArrow={list.stepFrom(place)}
            onTick={(part) => put(place, part, part && { row: place })}
            onChange={(part) => put(place, part)}
            onUnknownCode={() => setChosen({ parts, awaited, advice: historyTxt('sales-return.not-sold') })}
            onEnter={goOn}
            // Of several goods more may come back: Enter ends the number, and the next one pays.
            onCounted={rows.length > 1 ? () => submitRef.current?.focus() : goOn}
          />
        ))}
      </ul>
    </HistoryReturnDialog>
  );
}
