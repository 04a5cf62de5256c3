/*
 * Draws one position of the receipt from a record that is already converted for display: name,
 * picture, quantity, price, discount, sum and, where it applies, the state of its marks. The row
 * keeps no state; the parent says whether it is active, and a click reports its place on the
 * receipt. It is memoised, so row, onClick and loadImage must keep their identity between renders,
 * or unchanged rows are drawn again.
 */
import { clsx } from 'clsx';
import { memo, useEffect, useRef } from 'react';
import { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import type { CheckedMark } from '#marking/marks-check/status.ts';
import { MarksCheckStatus } from '#marking/marks-check/views/MarksCheckStatus.tsx';
import { formatQuantity } from '#shared/format/number.ts';
import { formatDiscount, priceInText } from '#shared/format/price.ts';
import { Image, type LoadImage } from '#ui-kit/image/index.ts';
import { keepFocus } from '#ui-kit/legacy/primitives/index.ts';
import styles from './ReceiptBody.module.css';

/** A receipt's position as the table shows it; sums are whole kopecks. */
export type ReceiptRow = {
  /**
   * Serves as the React key and tells the list which row is the same after a change, so it must be
   * stable and unique on the receipt.
   */
  id: string;
  assortment: { name: string; image?: { miniature?: string } };
  pack?: { name: string };
  /**
   * When true, the name of the pack is left out.
   */
  partialDisposal: boolean;
  /**
   * Poured beer with a pack is counted in packs, and the price is for one pack: 1.5 litres at 200
   * a litre in 0.5 glasses is shown as 3 × 100.
   */
  quantity: number;
  price: number;
  /**
   * The sum after the discount.
   */
  amount: number;
  /**
   * The value is in kopecks for ABSOLUTE and in percent for PERCENT.
   */
  discount?: { type: 'ABSOLUTE' | 'PERCENT'; value: number };
  marks: readonly CheckedMark[];
  isOnTapBeer: boolean;
  /** The tap that it was poured from. */
  keg?: string;
};

type Props = {
  row: ReceiptRow;
  /** Its place on the receipt, from 0. */
  index: number;
  isActive: boolean;
  isFfdV120: boolean;
  onClick: (index: number) => void;
  loadImage: LoadImage;
};

/** One row; of a thousand only those are drawn again that have changed. */
export const Position = memo(function Position({ row, index, isActive, isFfdV120, onClick, loadImage }: Props) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // 'nearest' moves the list only when the row is not fully in view.
    if (isActive) element.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);

  const { assortment, pack, partialDisposal, quantity, price, amount, discount, marks, isOnTapBeer, keg } = row;
  // Needs at least one mark and isFfdV120; poured beer is left out while the beer flag for
  // Kazakhstan is on.
  const isCheckShown = marks.length > 0 && isFfdV120 && !(isOnTapBeer && isBeerKzEnabledForKz());
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the table takes the keys of all its rows
    <div
      ref={element}
      role="option"
      tabIndex={-1}
      aria-selected={isActive}
      data-test="receipt-item"
      className={clsx(styles.row, isActive && 'hover')}
      onMouseDown={keepFocus}
      onClick={() => onClick(index)}
    >
      <span className={styles.number}>{index + 1}</span>
      <Image
        src={assortment.image?.miniature}
        loadImage={loadImage}
        fallbackSrc={Image.FALLBACKS.product}
        lazy
        width={40}
        height={40}
      />
      <div className={styles.text}>
        <div className={styles.name} data-test="receipt-position" title={assortment.name}>
          {assortment.name} {pack && !partialDisposal && `(${pack.name})`}
        </div>
        <div className={styles.information} data-test="receipt-position-information">
          <span>
            {formatQuantity(quantity)} × {priceInText(price)}{' '}
            {discount && <span className={styles.discount}>-{formatDiscount(discount)}</span>}
          </span>
          {keg && <span className={styles.keg}>{keg}</span>}
          <strong className={styles.amount} data-test="receipt-position-amount">
            {priceInText(amount)}
          </strong>
        </div>
        {isCheckShown && <MarksCheckStatus marks={marks} isOfKeg={isOnTapBeer} />}
      </div>
    </div>
  );
});
