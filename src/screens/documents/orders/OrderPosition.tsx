/*
 * Draws one position of an order as a table row, so it has to stand inside a table body. Facts
 * that are absent leave no empty element or stray sign behind.
 */
import type { LoadImage } from '#ui-kit/image/index.ts';
import styles from './Orders.module.css';
import { ProductImage } from './ProductImage.tsx';
import type { OrderPositionView } from './state.ts';

type Props = { position: OrderPositionView; loadImage: LoadImage; imageRoot?: Element | null };

export function OrderPosition({ position, loadImage, imageRoot }: Props) {
  const { image, name, code, article, quantity, price, discount, amount } = position;
  // Empty values go before the join, so the dot stands only between two: "A1" and "B2" give "A1 •
  // B2", while "" and "B2" give "B2". With neither, the block is not drawn.
  const information = [code, article].filter(Boolean).join(' • ');
  return (
    <tr>
      <td className={styles.picture}>
        <ProductImage src={image} root={imageRoot} loadImage={loadImage} />
      </td>
      <td data-test="modal-position-view-item">
        <div data-test="modal-position-item-title">{name}</div>
        {information && (
          <div className={styles.secondary} data-test="modal-position-item-info">
            {information}
          </div>
        )}
        <div className={styles.information} data-test="modal-position-view-information">
          <span data-test="modal-position-view-calculation">
            {quantity} x {price}
            {discount && ` - ${discount}`}
          </span>
          <b data-test="modal-position-view-amount">{amount}</b>
        </div>
      </td>
    </tr>
  );
}
