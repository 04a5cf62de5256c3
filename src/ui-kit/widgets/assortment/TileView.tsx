/*
 * Lays out the folders and then the products in one grid. Each product goes through the memoised
 * `Tile`, which gets its owner as a ref and looks up the handler at the moment of the click. New
 * functions from the owner therefore cause no new drawing of a product whose item is the same
 * object.
 */
import { memo, type RefObject } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import type { FolderView, ProductsOwner, ProductView } from './product-view.ts';
import { TileFolder } from './TileFolder.tsx';
import { TileProduct } from './TileProduct.tsx';
import styles from './Tiles.module.css';

/**
 * `active` counts products alone, from 0: behind two folders, 0 is still the first product.
 */
type Props<Original, Folder extends FolderView> = ProductsOwner<Original> & {
  folders: readonly Folder[];
  selectFolder: (folder: Folder) => void;
  /** The product that the keyboard has chosen. */
  active?: number | null;
};
type TileProps = {
  item: ProductView;
  isDisabled: boolean;
  isActive: boolean;
  owner: RefObject<ProductsOwner<unknown>>;
};

/**
 * `memo` compares the item by identity, so a changed product has to come as a new object; one
 * changed in place would keep its old tile.
 */
const Tile = memo(function Tile({ item, isDisabled, isActive, owner }: TileProps) {
  return (
    <TileProduct
      name={item.name}
      price={item.price}
      isFavorite={item.favorite}
      isDisabled={isDisabled}
      isActive={isActive}
      onClick={() => owner.current.assortmentClicked(item.originalObject)}
      onFavoriteChange={() => owner.current.updateFavorite(item)}
    />
  );
});

export function TileView<Original, Folder extends FolderView>(props: Props<Original, Folder>) {
  const { folders, selectFolder, assortments, assortmentsOriginal, disablePositions, checkOutOfStock } = props;
  // `Tile` isn't generic, hence the cast. It holds because the handlers get back items of the same
  // `Original` that the props brought.
  const owner = useLatest(props as unknown as ProductsOwner<unknown>);
  return (
    <div className={styles.view}>
      <div className={styles.grid} data-test="product-list">
        {folders.map((folder) => (
          <TileFolder key={folder.id} name={folder.name} onClick={() => selectFolder(folder)} />
        ))}
        {assortments.map((item, index) => (
          <Tile
            key={item.id}
            item={item}
            isActive={index === props.active}
            isDisabled={Boolean(disablePositions) || checkOutOfStock(item.originalObject, assortmentsOriginal)}
            owner={owner}
          />
        ))}
      </div>
    </div>
  );
}
