/*
 * Shows the inside of a select's frame in one of two forms: plain text with the chosen title or
 * the placeholder, or a controlled search input. The query lives with the caller, which gets each
 * change through onSearchChange and has to pass the new text back. Escape and Enter are handed to
 * the caller's handlers.
 */
import { clsx } from 'clsx';
import type { KeyboardEvent, Ref } from 'react';
import { Text } from '../text/index.ts';
import type { SelectItem } from './items.tsx';
import styles from './Select.module.css';

type Props = {
  showSearch?: boolean;
  searchInputRef?: Ref<HTMLInputElement>;
  searchQuery: string;
  placeholder?: string;
  disabled?: boolean;
  selectedOption?: SelectItem;
  onSearchChange: (query: string) => void;
  onEscape: () => void;
  onEnter: () => void;
};

/** What the frame of a select shows: the search field, or the chosen title. */
export function SelectValue(props: Props) {
  const { showSearch, searchInputRef, searchQuery, placeholder, disabled, selectedOption, onSearchChange } = props;
  if (!showSearch) {
    return (
      <Text
        variant="body-s"
        ellipsis
        className={clsx(styles.value, !selectedOption && styles.placeholder, disabled && styles.disabled)}
      >
        {selectedOption ? selectedOption.title : placeholder}
      </Text>
    );
  }

  const keyActions: Record<string, () => void> = { Escape: props.onEscape, Enter: props.onEnter };
  const handleKeyDown = (event: KeyboardEvent) => {
    const act = keyActions[event.key];
    // Just the two mapped keys lose their default action. A space keeps it, so it is still typed
    // into the field even though it goes no further up.
    if (act) event.preventDefault();
    // A typed space must not toggle the list.
    if (act || event.key === ' ') event.stopPropagation();
    // A key without an action, such as an arrow, does nothing here and bubbles on to the handlers
    // of the ancestors.
    act?.();
  };
  return (
    <input
      ref={searchInputRef}
      type="text"
      aria-autocomplete="list"
      className={styles.search}
      value={searchQuery}
      placeholder={placeholder}
      aria-label={placeholder}
      disabled={disabled}
      onChange={(event) => onSearchChange(event.target.value)}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={handleKeyDown}
    />
  );
}
