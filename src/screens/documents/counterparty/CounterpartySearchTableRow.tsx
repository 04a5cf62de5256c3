/*
 * Draws one found buyer as a table row that can be clicked, marked from the keyboard and, where
 * debts are shown, opened for a payment. The parent decides which row is selected and which
 * columns exist; the row scrolls itself into view and reports the whole found record, not its
 * index.
 */
import { useEffect, useRef } from 'react';
import type { CounterpartyRecord, DemandCounterparty } from '#shared/domain/counterparty.ts';
import { formatPercent } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { ActionMenu } from '#ui-kit/index.ts';
import styles from './CounterpartySearch.module.css';
import { buyerSearchTxt } from './texts.ts';

/**
 * The two debts are used apart: the sum shown is `debt`, while the menu goes by `mostDebt` if it
 * is there. With a debt of 0 and a `mostDebt` of 5000 the sum is blank, yet the menu is offered.
 */
export type FoundCounterparty = {
  /** `debt` in kopecks. */
  readonly counterparty: CounterpartyRecord & { readonly debt?: number };
  /** In kopecks, too: what he may owe by now, while the service doesn't tell whether it has counted all of it. */
  readonly mostDebt?: number;
  /** The same as the receipt takes him. */
  readonly buyer: DemandCounterparty;
  /** In percent. */
  readonly discount?: number;
};

type Props = {
  row: FoundCounterparty;
  index: number;
  selected: boolean;
  debtPaymentEnabled: boolean;
  payOffDebtMenuEnabled: boolean;
  onSelect: (row: FoundCounterparty) => void;
  onPayOffDebt: (row: FoundCounterparty) => void;
};

export function CounterpartySearchTableRow(props: Props) {
  const { row, index, selected, debtPaymentEnabled, payOffDebtMenuEnabled, onSelect, onPayOffDebt } = props;
  const { name, discountCardNumber, phone, email, debt = 0 } = row.counterparty;
  const element = useRef<HTMLTableRowElement>(null);
  // Stays null where the menu's cell isn't drawn, and the whole row then selects.
  const menu = useRef<HTMLTableCellElement>(null);
  useEffect(() => {
    // The nearest edge is used, so a row already in view doesn't move the list.
    if (selected) element.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);

  return (
    <tr
      ref={element}
      className={styles.row}
      aria-selected={selected}
      data-test={`counterparty-${index}`}
      onClick={({ target, currentTarget }) => {
        // React hands up the clicks of the opened menu, too.
        const isInRow = currentTarget.contains(target as Node) && !menu.current?.contains(target as Node);
        // An opened menu drawn elsewhere in the page fails the first check, the menu's own cell
        // the second. Without them, paying off a debt would also choose the buyer.
        if (isInRow) onSelect(row);
      }}
    >
      <td className={styles.name}>{name}</td>
      <td>{discountCardNumber}</td>
      <td className={styles.phone}>{phone}</td>
      {!debtPaymentEnabled && <td>{email}</td>}
      <td>{row.discount ? `${formatPercent(row.discount)}%` : ''}</td>
      {debtPaymentEnabled && <td className={styles.sum}>{debt > 0 && priceInText(debt)}</td>}
      {debtPaymentEnabled && payOffDebtMenuEnabled && (
        <td ref={menu} className={styles.menu}>
          {(row.mostDebt ?? debt) > 0 && (
            <ActionMenu
              dataTestId="pay-off-debt"
              items={[{ label: buyerSearchTxt('pay-off-debt'), action: () => onPayOffDebt(row) }]}
            />
          )}
        </td>
      )}
    </tr>
  );
}
