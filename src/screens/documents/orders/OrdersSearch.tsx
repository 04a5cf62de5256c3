/*
 * Draws the search field of the orders page. The text is held by the parent: it comes in as value
 * and goes back through onChange as a string. The field asks for focus as it appears, and its
 * placeholder is also its accessible name.
 */
import type { Ref } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, Input } from '#ui-kit/index.ts';
import { MenuPageSearch } from '#ui-kit/widgets/frames/index.ts';

type Props = {
  inputRef?: Ref<HTMLInputElement>;
  value: string;
  placeholder: string;
  onChange: (text: string) => void;
};

export const OrdersSearch = ({ inputRef, value, placeholder, onChange }: Props) => (
  <MenuPageSearch>
    <Input
      ref={inputRef}
      autoFocus
      hasClear
      inputSize="small"
      maxLength={255}
      dataTestId="search"
      ariaLabel={placeholder}
      addOnLeft={<Icon data={Icons.Search} size={18} viewBox="0 0 16 16" aria-hidden="true" />}
      value={value}
      placeholder={placeholder}
      onChange={onChange}
    />
  </MenuPageSearch>
);
