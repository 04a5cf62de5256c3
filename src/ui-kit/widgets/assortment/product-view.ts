import type { ReactNode } from 'react';

export type FolderView = { id: string; name: string };

/** What the lists show of a product; `originalObject` is the record that the actions receive. */
export type ProductView<Original = unknown> = {
  id: string;
  name: string;
  price: string;
  favorite: boolean;
  information?: ReactNode;
  image?: string | null;
  attributes?: readonly string[];
  originalObject: Original;
};

/** The search that owns the products of a list or of the tiles, and what it does with them. */
export type ProductsOwner<Original> = {
  assortments: readonly ProductView<Original>[];
  assortmentsOriginal: readonly Original[];
  disablePositions?: boolean;
  checkOutOfStock: (product: Original, all: readonly Original[]) => boolean;
  assortmentClicked: (product: Original) => void;
  updateFavorite: (item: ProductView<Original>) => void;
};
