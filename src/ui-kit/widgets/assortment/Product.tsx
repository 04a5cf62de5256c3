/*
 * Draws one product row: a button that chooses the product, with its image, name, tags, price and
 * stock, and a star beside it. The row is memoized with a comparison that looks inside arrays and
 * React elements, so props made anew with equal content cause no new drawing. Clicks go through
 * the owner ref, read at the time of the click.
 */
import { clsx } from 'clsx';
import { isValidElement, memo, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { Image, type LoadImage } from '../../image/index.ts';
import { keepFocus, Tag, Text } from '../../legacy/primitives/index.ts';
import { Favorite } from './Favorite.tsx';
import styles from './Product.module.css';
import type { ProductsOwner, ProductView } from './product-view.ts';

type Props = {
  item: ProductView;
  /** The stock to show. */
  available: ReactNode;
  /**
   * Blocks choosing only; the star goes on working.
   */
  disablePositions: boolean;
  active: boolean;
  loadImage: LoadImage;
  /**
   * As the same ref object is passed each time, the list can change its handlers without the rows
   * being drawn again.
   */
  owner: RefObject<ProductsOwner<unknown>>;
};

/** One product of the list, drawn again only when something that it shows has changed. */
export const Product = memo(function Product({ item, available, disablePositions, active, loadImage, owner }: Props) {
  const element = useRef<HTMLDivElement>(null);
  // Runs on mount and when active changes. With "nearest" a row that is already in full view does
  // not move.
  useEffect(() => {
    if (active) element.current?.scrollIntoView({ block: 'nearest' });
  }, [active]);

  // The star stands next to the choosing button and not within it, since HTML does not allow a
  // button inside a button. The choosing button is marked with aria-disabled rather than disabled,
  // so its click handler has to check disablePositions itself.
  return (
    <div
      ref={element}
      data-test="product-item"
      className={clsx(styles.row, active && styles.active, disablePositions && styles.disabled)}
    >
      <button
        type="button"
        data-log-id="choose-product"
        tabIndex={-1}
        aria-disabled={disablePositions || undefined}
        aria-current={active || undefined}
        className={styles.choose}
        onMouseDown={keepFocus}
        onClick={() => !disablePositions && owner.current.assortmentClicked(item.originalObject)}
      >
        <Image
          src={item.image}
          loadImage={loadImage}
          fallbackSrc={Image.FALLBACKS.product}
          lazy
          width={48}
          height={48}
        />
        <span className={styles.text}>
          <Text variant="goodsTitle" data-test="product-title" title={item.name} className={styles.name}>
            {item.name}
          </Text>
          <span className={styles.details}>
            {item.information}
            {item.attributes?.map((tag) => (
              <Tag key={tag} tag={tag} />
            ))}
          </span>
        </span>
        <span className={styles.figures}>
          <Text variant="price" data-test="product-price">
            {item.price}
          </Text>
          {available}
        </span>
      </button>
      <Favorite isOn={item.favorite} onChange={() => owner.current.updateFavorite(item)} />
    </div>
  );
}, isSameRecord);

/** The stock comes as a new element at each drawing of the list. */
function isSame(before: unknown, after: unknown): boolean {
  // Settles primitives, refs and the item. A plain object equals only itself, so a changed product
  // must come as a new object: one altered in place would leave the old row on screen.
  if (Object.is(before, after)) return true;
  if (Array.isArray(before) && Array.isArray(after)) return isSameRecord(before, after);
  // Whatever else is not identical, such as a new function or plain object, counts as changed and
  // leads to a new drawing.
  if (!isValidElement(before) || !isValidElement(after)) return false;
  // Two elements are equal when their type and props match at every depth: a stock of 5 in a new
  // element keeps the row, and a 6 in its place redraws it.
  return before.type === after.type && isSameRecord(before.props as object, after.props as object);
}

/**
 * Compares props by name and arrays by index, calling isSame for each value, which calls back here
 * for nested ones. The length check catches removed entries. Being a hoisted declaration, it can
 * be handed to memo above while the module loads.
 */
function isSameRecord(before: object, after: object): boolean {
  const [old, fresh] = [Object.entries(before), Object.entries(after)];
  return old.length === fresh.length && fresh.every(([name, value]) => isSame(before[name as never], value));
}
