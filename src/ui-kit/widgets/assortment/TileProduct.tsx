/*
 * Draws a product as a tile: a box with a button for the name and price inside it, and a star if
 * the product is a favourite. The click handler sits on the box alone, so a click on the button
 * bubbles up to it and counts once. A disabled tile differs in its look but still hands on the
 * click; what that means is for the caller to decide.
 */
import { clsx } from 'clsx';
import { type CSSProperties, useEffect, useRef } from 'react';
import { keepFocus, Text } from '../../legacy/primitives/index.ts';
import { BySyllables } from './BySyllables.tsx';
import { Favorite } from './Favorite.tsx';
import styles from './Tiles.module.css';

type Props = {
  name: string;
  price: string;
  onClick: () => void;
  isFavorite?: boolean;
  isDisabled?: boolean;
  isActive?: boolean;
  onFavoriteChange?: () => void;
};

/** Longer ones are written smaller. */
const LONG_PRICE = 8;
const LONG_NAME = 32;

export function TileProduct({ name, price, onClick, isFavorite, isDisabled, isActive, onFavoriteChange }: Props) {
  const element = useRef<HTMLDivElement>(null);
  // Runs when `isActive` changes, not at each render, so a tile that stays active isn't pulled
  // back after the user has scrolled away. A tile already in full view doesn't move.
  useEffect(() => {
    if (isActive) element.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  // Separators count, too: "1 234,56" has 8 characters and stays large, "12 345,67" has 9 and gets
  // smaller.
  const isLongPrice = price.length > LONG_PRICE;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the button inside is the control; a press on the tile's edge counts, too
    <div
      ref={element}
      data-test="product-item"
      className={clsx(
        styles.tile,
        isActive && styles.active,
        isDisabled && styles.disabled,
        isFavorite && styles.withStar,
        isLongPrice && styles.longPrice,
      )}
      onMouseDown={keepFocus}
      onClick={() => onClick()}
    >
      <button
        type="button"
        data-log-id="choose-product"
        tabIndex={-1}
        aria-current={isActive || undefined}
        title={name}
        className={styles.choose}
      >
        <Text
          variant="goodsTitle"
          data-test="product-title"
          className={clsx(styles.name, name.length > LONG_NAME && styles.long)}
        >
          <BySyllables text={name} />
        </Text>
        <Text variant={isLongPrice ? 'goodsSubtitle' : 'goodsTitle'} data-test="product-price" className={styles.price}>
          <b style={{ '--length': price.length } as CSSProperties}>{price}</b>
        </Text>
      </button>
      {isFavorite && <Favorite isOn onChange={onFavoriteChange} className={styles.star} />}
    </div>
  );
}
