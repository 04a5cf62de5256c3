/*
 * Draws a frame with the chosen option and, while open, a floating list that can be filtered by
 * typing. The caller owns the value; kept here are only the openness, the search text and the
 * active row. Options are read from the children and filtered into `shown`, and the active index,
 * the row elements and the titles all count by places in that filtered list. Clicks on a row and
 * the Enter key both end in `choose`, which closes the list and then reports the value.
 */
import {
  autoUpdate,
  flip,
  offset,
  size,
  useDismiss,
  useFloating,
  useInteractions,
  useListNavigation,
  useRole,
  useTypeahead,
} from '@floating-ui/react';
import { clsx } from 'clsx';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import { FloatingLayer } from '../floating/FloatingLayer.tsx';
import { Icon } from '../icon/index.ts';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { keepFocus } from '../keep-focus.ts';
import { MODAL_CONTAINER_SELECTOR, useFloatingPortalContainer } from '../modal/use-floating-portal-container.ts';
import field from '../styles/Field.module.css';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { filterItemsByQuery, highlightMatch, type SelectItem, useSelectItems } from './items.tsx';
import { Option } from './Option.ts';
import styles from './Select.module.css';
import { SelectDropdownList, SelectDropdownListItem } from './SelectDropdownList.tsx';
import { SelectValue } from './SelectValue.tsx';

type Props<Value extends string> = {
  value?: Value;
  onBlur?: () => void;
  isError?: boolean;
  'aria-label'?: string;
  placeholder?: string;
  disabled?: boolean;
  fullWidth?: boolean;
  loading?: boolean;
  /** The open frame becomes a field that filters the list. */
  showSearch?: boolean;
  id?: string;
  dataTestId?: string;
  className?: string;
  children: ReactNode;
} & (
  | { allowClear?: false; onChange?: (value: Value) => void }
  /** An emptied choice calls `onChange` without a value. */
  | { allowClear: true; onChange?: (value?: Value) => void }
);

export function Select<Value extends string>(props: Props<Value>) {
  const { value, onBlur, isError, placeholder, disabled, fullWidth, loading, showSearch } = props;
  const items = useSelectItems(props.children);
  // A `value` that matches no option counts as nothing chosen.
  const selected = items.find((item) => item.value === value);
  const [open, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [activeIndex, setActiveIndex] = useState<number | null>(null);
  const shown = filterItemsByQuery(items, query);

  const searchInput = useRef<HTMLInputElement>(null);
  const itemElements = useRef<(HTMLElement | null)[]>([]);
  const titles = useRef<(string | null)[]>([]);
  // A disabled option keeps its place as null: typeahead can't match it, and the indexes still
  // agree with `shown`.
  titles.current = shown.map((item) => (item.disabled ? null : item.title));
  const listId = useId();

  // Derived, so that disabling the select hides an open list in the same render.
  const isOpen = open && !disabled;
  // Each opening and closing empties the search, so the next list starts whole. The active row is
  // dropped only on closing.
  const changeOpen = (wished: boolean) => {
    setOpen(wished && !disabled);
    setQuery('');
    if (!wished) setActiveIndex(null);
  };

  const { refs, elements, floatingStyles, context } = useFloating<HTMLDivElement>({
    open: isOpen,
    onOpenChange: changeOpen,
    placement: 'bottom-start',
    strategy: 'fixed',
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(4),
      flip(),
      size({
        padding: 8,
        // The list is at least as wide as the frame and at most 400 pixels high: with 250
        // available it gets 250, with 900 it gets 400.
        apply: ({ rects, availableHeight, elements: { floating } }) => {
          Object.assign(floating.style, {
            minWidth: `${rects.reference.width}px`,
            maxHeight: `${Math.min(availableHeight, 400)}px`,
          });
        },
      }),
    ],
  });
  // During a search the chosen option isn't looked up, so it doesn't compete with the first match
  // for the active row.
  const selectedIndex = selected && !query ? shown.indexOf(selected) : -1;
  // Navigation is virtual: the focus stays in the frame or its search field, and only
  // `activeIndex` moves. Typeahead is off with `showSearch`, where the letters belong to the
  // query.
  const { getReferenceProps, getFloatingProps, getItemProps } = useInteractions([
    useRole(context, { role: 'select' }),
    // Escape is heard in the frame: a window opened over the list takes it first.
    useDismiss(context, { escapeKey: false }),
    useListNavigation(context, {
      listRef: itemElements,
      activeIndex,
      selectedIndex: selectedIndex < 0 ? null : selectedIndex,
      onNavigate: setActiveIndex,
      // The list still holds the places of what the search has taken away.
      disabledIndices: (index) => shown[index]?.disabled ?? index >= shown.length,
      virtual: true,
      loop: true,
      focusItemOnOpen: true,
    }),
    useTypeahead(context, {
      enabled: !showSearch && isOpen,
      listRef: titles,
      activeIndex,
      onMatch: setActiveIndex,
    }),
  ]);
  const container = useFloatingPortalContainer(refs.reference, elements.reference);

  // Opening a list with a search moves the focus from the frame into the search field, so typing
  // can start at once.
  useLayoutEffect(() => {
    if (isOpen && showSearch) searchInput.current?.focus();
  }, [isOpen, showSearch]);

  // The filter runs on `typed` because `query` changes only with the next render. If the first
  // match is disabled and the second is not, row 1 becomes active; with no match it is null and
  // Enter chooses nothing.
  const search = (typed: string) => {
    setQuery(typed);
    // Enter takes the first that fits.
    const first = filterItemsByQuery(items, typed).findIndex((item) => !item.disabled);
    setActiveIndex(first < 0 ? null : first);
  };
  const close = () => {
    // The focus returns to the frame before the search closes. As it stays within the frame,
    // `handleBlur` doesn't report a blur.
    if (showSearch) refs.domReference.current?.focus();
    changeOpen(false);
  };
  const choose = (item: SelectItem | undefined) => {
    // Nothing active or a disabled row leaves the list open and the value as it was.
    if (!item || item.disabled) return;
    close();
    props.onChange?.(item.value as Value);
  };
  const chooseActive = () => choose(activeIndex === null ? undefined : shown[activeIndex]);
  // Either a function or something falsy, and this one value decides both whether the clear button
  // is drawn and whether Delete acts. Testing `props.allowClear` on the whole props lets
  // TypeScript accept `onChange` without a value.
  const clear = props.allowClear && !disabled && selected && (() => props.onChange?.());

  const handleKeyDown = (event: KeyboardEvent) => {
    if (disabled) return;
    // On an open list these keys belong to it, neither to the form nor to the window.
    const actions: Record<string, (() => void) | false | undefined> = {
      Escape: isOpen && close,
      Enter: isOpen && chooseActive,
      ' ': isOpen ? chooseActive : () => changeOpen(true),
      Delete: !isOpen && clear,
    };
    const act = actions[event.key];
    // A key without an action keeps its default: Escape or Enter on a closed list is left to the
    // window or the form.
    if (!act) return;
    event.preventDefault();
    act();
  };

  const handleBlur = (event: FocusEvent<HTMLElement>) => {
    const next = event.relatedTarget;
    // Moves between the frame, the search field and the clear button stay inside and aren't a
    // blur.
    if (event.currentTarget.contains(next)) return;
    onBlur?.();
    const ownWindow = event.currentTarget.closest(MODAL_CONTAINER_SELECTOR);
    // The list stays open when the focus goes into another modal window or to no element at all;
    // `onBlur` has been called by then in either case.
    const isOverlaid = next && next.closest(MODAL_CONTAINER_SELECTOR) !== ownWindow;
    if (next && !isOverlaid) changeOpen(false);
  };

  // A mouse press on the list is cancelled so that it doesn't take the focus from the frame, which
  // would count as a blur before the click chooses a row.
  return (
    <>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: its role, that of a combobox, is among the reference's properties */}
      <div
        {...getReferenceProps({
          onClick: () => (isOpen ? close() : changeOpen(true)),
          onKeyDown: handleKeyDown,
          onBlur: handleBlur,
        })}
        ref={refs.setReference}
        id={props.id}
        tabIndex={disabled ? -1 : 0}
        aria-label={props['aria-label']}
        aria-disabled={disabled || undefined}
        aria-invalid={isError || undefined}
        data-test={props.dataTestId}
        className={clsx(
          field.field,
          styles.frame,
          isError && field.error,
          disabled && field.disabled,
          fullWidth && styles.fullWidth,
          props.className,
        )}
      >
        <SelectValue
          showSearch={showSearch && isOpen}
          searchInputRef={searchInput}
          searchQuery={query}
          placeholder={showSearch && isOpen && selected ? selected.title : placeholder}
          disabled={disabled}
          selectedOption={selected}
          onSearchChange={search}
          onEscape={close}
          onEnter={chooseActive}
        />
        {clear && (
          <IconButton
            icon={Icons.Close20}
            iconProps={{ size: 16, viewBox: '0 0 20 20' }}
            variant="onlyIcon"
            tabIndex={-1}
            aria-label={sharedUiTxt('input.clear')}
            onMouseDown={keepFocus}
            onClick={(event) => {
              // The button lies inside the frame, whose click handler would otherwise open or
              // close the list.
              event.stopPropagation();
              clear();
            }}
          />
        )}
        <Icon
          data={Icons.ArrowRight16}
          size={16}
          aria-hidden="true"
          className={clsx(styles.indicator, isOpen && styles.open)}
        />
      </div>
      {isOpen && (
        <FloatingLayer container={container}>
          <SelectDropdownList
            ref={refs.setFloating}
            style={floatingStyles}
            data-focus-lock={container.focusLockGroup}
            loading={loading}
            isEmpty={shown.length === 0}
            emptyMessage={sharedUiTxt('select.empty')}
            {...getFloatingProps({ onMouseDown: (event) => event.preventDefault() })}
          >
            {shown.map((item, index) => (
              <SelectDropdownListItem
                key={item.value}
                {...getItemProps({ onClick: () => choose(item) })}
                ref={(element) => {
                  // This callback is made anew on each render, so React calls it again and a row
                  // that the search has moved is stored under its new index.
                  itemElements.current[index] = element;
                }}
                id={`${listId}-${index}`}
                tabIndex={-1}
                title={highlightMatch(item.title, query)}
                label={item.title}
                value={item.value}
                selected={item === selected}
                active={index === activeIndex}
                disabled={item.disabled}
              />
            ))}
          </SelectDropdownList>
        </FloatingLayer>
      )}
    </>
  );
}

// Lets callers declare options as `Select.Option` without a second import.
Select.Option = Option;
