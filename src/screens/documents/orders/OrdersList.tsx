/*
 * Draws the orders as a table whose rows can take focus. Focus reports a row through onSelect and
 * a click opens it through onOpenOrder; both pass the row's place in orders, not its id. The
 * parent hands the selection back as selectedIndex, which marks the row.
 */
import type { RefObject } from 'react';
import { Counterparty } from './Counterparty.tsx';
import styles from './Orders.module.css';
import { StateBadge } from './StateBadge.tsx';
import type { OrderEntry } from './state.ts';
import { orderTxt } from './texts.ts';

type Props = {
  orders: readonly OrderEntry[];
  selectedIndex: number | undefined;
  /** Filled here, for whoever moves the focus. */
  rowRefs: RefObject<(HTMLTableRowElement | null)[]>;
  onSelect: (index: number) => void;
  onOpenOrder: (index: number) => void;
};

/**
 * Text keys of the headings, in the order of the cells in a row; a new column needs its cell at
 * the same place.
 */
const COLUMNS = ['orders-ui.number', 'orders-ui.state', 'orders-ui.counterparty', 'orders-ui.sum'] as const;

export const OrdersList = ({ orders, selectedIndex, rowRefs, onSelect, onOpenOrder }: Props) => (
  <table className={styles.list}>
    <thead>
      <tr>
        {COLUMNS.map((column) => (
          <th key={column}>{orderTxt(column)}</th>
        ))}
      </tr>
    </thead>
    <tbody>
      {orders.map(({ id, name, moment, state, counterparty, amount }, index) => (
        <tr
          key={id}
          ref={(element) => {
            // React passes null when a row goes away, so places past the end of a shorter list
            // hold null and no old element.
            rowRefs.current[index] = element;
          }}
          tabIndex={0}
          data-test="order-row"
          aria-current={index === selectedIndex || undefined}
          onFocus={() => onSelect(index)}
          onClick={() => onOpenOrder(index)}
        >
          <td>
            <b>{name}</b>
            <div className={styles.secondary}>{moment}</div>
          </td>
          <td>
            <StateBadge value={state} />
          </td>
          <td>
            <Counterparty value={counterparty} />
          </td>
          <td>{amount}</td>
        </tr>
      ))}
    </tbody>
  </table>
);
