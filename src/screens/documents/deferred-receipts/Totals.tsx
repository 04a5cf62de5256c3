/*
 * Draws the sums of a receipt as a small table. The total is always there; discount, prepaid and
 * note are ready-made texts, and an empty or absent one leaves its row out.
 */
import { orderTxt } from '../orders/texts.ts';
import styles from './DeferredReceipts.module.css';
import type { DeferredReceipt } from './logic/state.ts';
import { deferredReceiptTxt } from './logic/texts.ts';

/**
 * The check is for an empty text, not for zero: '0,00' would still get a row.
 */
export const Totals = ({ discount, prepaid, amount, note }: Omit<DeferredReceipt, 'id' | 'positions'>) => (
  <table className={styles.totals}>
    <tbody>
      {discount && (
        <tr>
          <td>{deferredReceiptTxt('deferred-receipt.discount')}</td>
          <td>{discount}</td>
        </tr>
      )}
      {prepaid && (
        <tr>
          <td>{orderTxt('order-dialog.prepaid')}</td>
          <td>{prepaid}</td>
        </tr>
      )}
      <tr className={styles.total}>
        <td>{deferredReceiptTxt('deferred-receipt.total')}</td>
        <td>{amount}</td>
      </tr>
      {note && (
        <tr>
          <td colSpan={2}>{note}</td>
        </tr>
      )}
    </tbody>
  </table>
);
