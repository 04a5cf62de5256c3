import type { LoadImage } from '#ui-kit/image/index.ts';
import { AssortmentMiniature } from '#ui-kit/legacy/miniature/index.ts';
import styles from './DeferredReceipts.module.css';
import type { DeferredPosition } from './logic/state.ts';

type Props = { receiptId: string; positions: readonly DeferredPosition[]; loadImage: LoadImage };

/** The rows of a receipt; what came last is on top, as on the receipt itself. */
export const DeferredReceiptPositions = ({ receiptId, positions, loadImage }: Props) => (
  <table className={styles.positions}>
    <tbody>
      {positions
        .map(({ image, name, quantity, price, discount, amount }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a receipt that was put aside never change
          <tr key={`${receiptId}:${index}`}>
            <td className={styles.number}>{index + 1}.</td>
            <td className={styles.picture}>
              <AssortmentMiniature key={image ?? 'empty'} imgSrc={image} loadImage={loadImage} />
            </td>
            <td data-test="receipt-position">
              <div>{name}</div>
              <div className={styles.information} data-test="receipt-position-information">
                <span>
                  {quantity} × {price}
                  {discount && ` -${discount}`}
                </span>
                <b data-test="receipt-position-amount">{amount}</b>
              </div>
            </td>
          </tr>
        ))
        .reverse()}
    </tbody>
  </table>
);
