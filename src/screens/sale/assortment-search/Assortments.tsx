import { useUnit } from 'effector-react';
import { type ComponentProps, memo, useDeferredValue, useMemo } from 'react';
import type { Item } from '#shared/domain/goods/items.ts';
import { ProductList } from '#ui-kit/widgets/assortment/index.ts';
import { $answered, $assortments, $searchResultAssortments, assortmentClicked } from './model.ts';

/** About as many as a screen holds. */
const FIRST = 12;

type ListProps = ComponentProps<typeof ProductList<Item>>;
type Props = Omit<ListProps, 'assortments' | 'assortmentsOriginal' | 'assortmentClicked'>;

/** The products that are shown: those of the last search, or of the open folder. */
export function useShownAssortments() {
  const [browsed, found, answered] = useUnit([$assortments, $searchResultAssortments, $answered]);
  // What is seen first is drawn first, the rest right after it.
  const isWhole = useDeferredValue(answered) === answered;
  const all = found ?? browsed;
  const assortments = useMemo(() => (isWhole ? all : all.slice(0, FIRST)), [all, isWhole]);
  const assortmentsOriginal = useMemo(() => assortments.map(({ originalObject }) => originalObject), [assortments]);
  return { assortments, assortmentsOriginal };
}

export const Assortments = memo(function Assortments(props: Props) {
  return <ProductList {...props} {...useShownAssortments()} assortmentClicked={assortmentClicked} />;
});
