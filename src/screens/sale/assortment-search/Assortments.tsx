import { useUnit } from 'effector-react';
import { type ComponentProps, memo, useEffect, useMemo, useState } from 'react';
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
  const [drawn, setDrawn] = useState(answered);
  // What is seen first is drawn first, the rest as soon as nothing else is to be done.
  useEffect(() => {
    const rest = requestIdleCallback(() => setDrawn(answered), { timeout: 100 });
    return () => cancelIdleCallback(rest);
  }, [answered]);
  const isWhole = drawn === answered;
  const all = found ?? browsed;
  const assortments = useMemo(() => (isWhole ? all : all.slice(0, FIRST)), [all, isWhole]);
  const assortmentsOriginal = useMemo(() => assortments.map(({ originalObject }) => originalObject), [assortments]);
  return { assortments, assortmentsOriginal };
}

export const Assortments = memo(function Assortments(props: Props) {
  return <ProductList {...props} {...useShownAssortments()} assortmentClicked={assortmentClicked} />;
});
