/*
 * Draws an input with a search icon and clearing; `props` come last, so a caller can replace
 * either.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, Input, type InputProps } from '#ui-kit/index.ts';

export const SearchInput = (props: InputProps) => (
  <Input hasClear addOnLeft={<Icon data={Icons.Search} size={16} aria-hidden="true" />} {...props} />
);
