/*
 * Draws one `Product` row for each item of `assortments`. A row gets its data straight from the
 * props, but the owner's handlers come through a ref and the images through one stable callback,
 * so new functions from the owner leave these two props as they were.
 */
import { type ReactNode, useCallback } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import type { LoadImage } from '../../image/index.ts';
import { Product } from './Product.tsx';
import type { ProductsOwner } from './product-view.ts';

type Props<Original> = ProductsOwner<Original> & {
  getAvailable: (product: Original) => ReactNode;
  loadImage: LoadImage;
  /** The chosen row in the numbering of the keyboard, where `positionOffset` rows come before the first product. */
  active?: number | null;
  /**
   * With an offset of 3, an `active` of 4 marks the product at index 1.
   */
  positionOffset: number;
};

export function ProductList<Original>(props: Props<Original>) {
  const { assortments, assortmentsOriginal, disablePositions, checkOutOfStock, getAvailable } = props;
  const owner = useLatest(props as unknown as ProductsOwner<unknown>);
  const latestLoader = useLatest(props.loadImage);
  // Keeps one identity while the list is mounted, yet each call goes to the loader of the last
  // render.
  const loadImage = useCallback<LoadImage>((address) => latestLoader.current(address), [latestLoader]);
  return (
    <div data-test="product-list">
      {assortments.map((item, index) => (
        <Product
          key={item.id}
          item={item}
          available={getAvailable(item.originalObject)}
          disablePositions={Boolean(disablePositions) || checkOutOfStock(item.originalObject, assortmentsOriginal)}
          active={index + props.positionOffset === props.active}
          loadImage={loadImage}
          owner={owner}
        />
      ))}
    </div>
  );
}
