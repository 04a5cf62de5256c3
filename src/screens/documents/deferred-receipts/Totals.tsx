import styles from './DeferredReceipts.module.css';
import { deferredReceiptTxt } from './logic/texts.ts';

export const Totals = ({ discount, amount }: { discount: string; amount: string }) => (
  <table className={styles.totals}>
    <tbody>
      {discount && (
        <tr>
          <td>{deferredReceiptTxt('deferred-receipt.discount')}</td>
          <td>{discount}</td>
        </tr>
      )}
      <tr className={styles.total}>
        <td>{deferredReceiptTxt('deferred-receipt.total')}</td>
        <td>{amount}</td>
      </tr>
    </tbody>
  </table>
);
