/*
 * Shows the stock given for a product next to a picture, and nothing at all when none is given.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { pictures } from '#ui-kit/images/pictures.ts';
import styles from './AssortmentSearch.module.css';

/** A product's stock. */
export function Available({ outOfStock, avail }: { outOfStock: boolean; avail?: ReactNode }) {
  // Only a missing value hides the block: a stock of 0 is still shown.
  if (avail === undefined || avail === null) return null;
  return (
    <span className={clsx(styles.stock, outOfStock && styles.outOfStock)}>
      <img src={pictures['product-grid-stock.svg']} alt="" />
      <span data-test="product-stock">{avail}</span>
    </span>
  );
}
