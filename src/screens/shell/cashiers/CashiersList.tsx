import type { Ref } from 'react';
import { pictures } from '#ui-kit/images/pictures.ts';
import styles from './Cashiers.module.css';
import type { ListedCashier } from './model.ts';
import { cashiersTxt } from './texts.ts';

type Props = {
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  cashiers: readonly ListedCashier[];
  selected?: number;
  totalCount: number;
  onSelect: (cashier: ListedCashier) => void;
};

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
              const { uid, lastName, firstName, middleName } = cashier;
              return (
                <tr
                  key={uid}
                  data-test="cashier-search-row"
                  data-test-selected={index === selected}
                  aria-selected={index === selected}
                  onClick={() => onSelect(cashier)}
                >
                  <td title={lastName}>{[lastName, firstName, middleName].filter(Boolean).join(' ')}</td>
                </tr>
              );
            })}
          </tbody>
        </table>
      )}
    </div>
  );
}
