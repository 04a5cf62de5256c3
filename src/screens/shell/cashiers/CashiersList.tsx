/*
 * Draws one page of cashiers as a table whose rows report a click through onSelect, or an
 * empty-list message in its place. It keeps no state: the page, the marked row and the total all
 * come from the caller, who also gets the scrolling element through ref.
 */
import type { Ref } from 'react';
import { pictures } from '#ui-kit/images/pictures.ts';
import { styled } from '#ui-kit/legacy/styles/index.ts';
import { theme } from '#ui-kit/legacy/styles/theme.ts';
import styles from './Cashiers.module.css';
import type { ListedCashier } from './model.ts';
import { cashiersTxt } from './texts.ts';

type Props = {
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  cashiers: readonly ListedCashier[];
  /**
   * A place in cashiers counted from 0, not a uid; when left out, no row is marked.
   */
  selected?: number;
  /**
   * This alone chooses the empty message: no cashiers with a total above 0 still draw a table,
   * without rows.
   */
  totalCount: number;
  onSelect: (cashier: ListedCashier) => void;
};

const Row = styled('tr', { cursor: 'pointer', '&:hover': { background: theme.colors.rowHoverColor } });

export function CashiersList({ ref, cashiers, selected, totalCount, onSelect }: Props) {
  return (
    <div ref={ref} className={styles.list}>
      {totalCount === 0 ? (
        <div className={styles.empty}>
          <img src={pictures['Empty_Big.svg']} alt="empty" />
          {cashiersTxt('cashiers-list.empty-list-message')}
        </div>
      ) : (
        <table data-test="user-table" className={styles.table}>
          <tbody>
            {cashiers.map((cashier, index) => {
              // Absent or empty name parts are dropped before joining, so "Иванова", null,
              // "Петровна" gives "Иванова Петровна" with one space.
              const { uid, lastName, firstName, middleName } = cashier;
              return (
                <Row
                  key={uid}
                  data-test="cashier-search-row"
                  data-test-selected={index === selected}
                  aria-selected={index === selected}
                  onClick={() => onSelect(cashier)}
                >
                  <td title={lastName}>{[lastName, firstName, middleName].filter(Boolean).join(' ')}</td>
                </Row>
              );
            })}
          </tbody>
        </table>
      )}
    </div>
  );
}
