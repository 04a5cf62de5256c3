/*
 * Lays out the statistics as small tables of three columns: label, count and amount. `Section`
 * supplies the table and the row components fill its body, so rows make valid markup only inside
 * it. Nothing is calculated here; whoever passes the values decides which lines exist.
 */
import type { ReactNode } from 'react';
import { shiftTxt } from '../texts.ts';
import styles from './Statistics.module.css';

/** Amounts arrive formatted. */
export type Counted = { count: number; amount: string };
type Paid = { cash: string; nonCash: string };

export const Section = ({ testId, children }: { testId: string; children: ReactNode }) => (
  <div className={styles.section} data-test={testId}>
    <table className={styles.table}>
      <tbody>{children}</tbody>
    </table>
  </div>
);

export const AmountRow = ({ label, value, testId }: { label: string; value: Counted; testId: string }) => (
  <tr className={styles.amount} data-test={testId}>
    <td>{label}</td>
    <td>{value.count}</td>
    <td>{value.amount}</td>
  </tr>
);

/**
 * The empty middle cell stands where `AmountRow` has its count, and keeps the amounts in one
 * column.
 */
export const PaymentRow = ({ label, amount, testId }: { label: string; amount: string; testId?: string }) => (
  <tr className={styles.payment} data-test={testId}>
    <td>{label}</td>
    <td />
    <td>{amount}</td>
  </tr>
);

type PaymentRowsProps = {
  value: Paid;
  /** What `nonCash` is made of, where others report it apart. */
  parts?: readonly { name: string; amount: string }[];
  /**
   * Left undefined, there is no debt line; a formatted zero still draws one.
   */
  debt?: string;
  debtTestId?: string;
};

/**
 * Each part's name serves as its React key, so names must differ within one list.
 */
export const PaymentRows = ({ value, parts = [], debt, debtTestId }: PaymentRowsProps) => (
  <>
    <PaymentRow label={shiftTxt('shift.cash')} amount={value.cash} />
    <PaymentRow label={shiftTxt('shift-stat-ui.non-cash')} amount={value.nonCash} />
    {parts.map(({ name, amount }) => (
      <PaymentRow key={name} label={shiftTxt('shift-stat-ui.part', { name })} amount={amount} />
    ))}
    {debt !== undefined && (
      <PaymentRow label={shiftTxt('shift-stat-ui.debt-operations')} amount={debt} testId={debtTestId} />
    )}
  </>
);
