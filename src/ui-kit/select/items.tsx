/*
 * Turns the option elements among a select's children into plain items, filters those items by a
 * query and marks the match in a title. Filtering and marking trim the query and fold both texts
 * in the same way, so a title kept for a query has that query marked in it.
 */
import { Children, Fragment, isValidElement, type ReactNode, useMemo } from 'react';
import { plainApostrophes } from '#shared/utils/texts.ts';
import styles from './Select.module.css';

export type SelectItem = { title: string; value: string; disabled?: boolean };
type OptionProps = { value: string; disabled?: boolean; children?: ReactNode };

/** The text of an option's children; what is neither text nor number has none. */
function optionTitle(children: ReactNode): string {
  if (typeof children === 'string' || typeof children === 'number') return String(children);
  return Array.isArray(children) ? children.map(optionTitle).join('') : '';
}

export function collectOptionElements(children: ReactNode): SelectItem[] {
  // toArray drops null, undefined and booleans and flattens nested arrays, but it does not open
  // fragments, hence the recursion below. Any other element is read as an option, whatever its
  // type.
  return Children.toArray(children).flatMap((child) => {
    if (!isValidElement<OptionProps>(child)) return [];
    if (child.type === Fragment) return collectOptionElements(child.props.children);
    const { value, disabled, children: title } = child.props;
    return { title: optionTitle(title), value, disabled };
  });
}

/**
 * The memo depends on the identity of children, so a parent that creates new elements at each
 * render has the items collected again.
 */
export const useSelectItems = (children: ReactNode) => useMemo(() => collectOptionElements(children), [children]);

/** As long as the text itself: what is found is marked there. */
const comparable = (text: string) => plainApostrophes(text).toLowerCase();

export function filterItemsByQuery(items: SelectItem[], query: string): SelectItem[] {
  const wanted = comparable(query.trim());
  // A blank query gives back the same array, not a copy.
  return wanted ? items.filter((item) => comparable(item.title).includes(wanted)) : items;
}

/** The title with the first occurrence of the query marked. */
export function highlightMatch(title: string, query: string): ReactNode {
  const wanted = query.trim();
  // The index is found in the folded text but cuts the original title. In "Штука" the query "ук"
  // starts at 2 and ends at 4, which gives "Шт", "ук" and "а". A blank or absent query leaves -1
  // and the plain title.
  const start = wanted ? comparable(title).indexOf(comparable(wanted)) : -1;
  if (start < 0) return title;
  const end = start + wanted.length;
  return (
    <>
      {title.slice(0, start)}
      <span className={styles.match}>{title.slice(start, end)}</span>
      {title.slice(end)}
    </>
  );
}
