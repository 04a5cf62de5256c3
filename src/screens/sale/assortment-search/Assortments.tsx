import { useUnit } from 'effector-react';
import { type ComponentProps, memo, useMemo } from 'react';
import type { Item } from '#shared/domain/goods/items.ts';
import { ProductList } from '#ui-kit/widgets/assortment/index.ts';
import { $assortments, $searchResultAssortments, assortmentClicked } from './model.ts';

type ListProps = ComponentProps<typeof ProductList<Item>>;
type Props = Omit<ListProps, 'assortments' | 'assortmentsOriginal' | 'assortmentClicked'>;

/** The products that are shown: those of the last search, or of the open folder. */
export function useShownAssortments() {
  const [browsed, found] = useUnit([$assortments, $searchResultAssortments]);
  const assortments = found ?? browsed;
  const assortmentsOriginal = useMemo(() => assortments.map(({ originalObject }) => originalObject), [assortments]);
  return { assortments, assortmentsOriginal };
}

export const Assortments = memo(function Assortments(props: Props) {
  return <ProductList {...props} {...useShownAssortments()} assortmentClicked={assortmentClicked} />;
});
