import { useMemo } from 'react';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';

/** The product with its packs from the smallest on. */
export const useAssortmentWithSortedPacks = (assortment: AssortmentImprint): AssortmentImprint =>
  useMemo(
    () => ({
      ...assortment,
      packs: assortment.packs
        .filter(({ quantity }) => quantity.gt(0))
        .toSorted((one, other) => one.quantity.cmp(other.quantity)),
    }),
    [assortment],
  );
