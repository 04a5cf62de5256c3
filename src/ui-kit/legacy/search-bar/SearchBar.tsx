import { useMergeRefs } from '@floating-ui/react';
import { clsx } from 'clsx';
import { type KeyboardEvent, type MouseEvent, type Ref, useLayoutEffect, useRef, useState } from 'react';
import { IconButton } from '../../icon-button/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import field from '../../styles/Field.module.css';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { Textarea } from '../dialogs/parts.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';
import { Icon, keepFocus } from '../primitives/index.ts';
import './SearchBar.css';
import { useDebounceSearchQuery } from './use-debounce-search-query.ts';

type Props = {
  ref?: Ref<HTMLTextAreaElement>;
  /** A text that ends with a line feed was ended with Enter. */
  value: string;
  placeholder?: string;
  disabled?: boolean;
  className?: Record<string, boolean>;
  doSearch: () => void;
  onKeyDown?: (event: KeyboardEvent<HTMLTextAreaElement>) => void;
  onMouseDown?: (event: MouseEvent<HTMLTextAreaElement>) => void;
  onChange: (text: string) => void;
};

export function SearchBar(props: Props) {
  const { ref, value, disabled, className, doSearch, onKeyDown, onMouseDown, onChange } = props;
  const { placeholder = uiTxt('search-bar.placeholder') } = props;
  const element = useRef<HTMLTextAreaElement>(null);
  const mergedRef = useMergeRefs([element, ref]);
  const [focused, setFocused] = useState(false);
  useDebounceSearchQuery({ searchQuery: value, handleSearch: doSearch });

  // The next scan replaces the code that was searched for instead of being typed behind it.
  useLayoutEffect(() => {
    if (value.endsWith('\n')) element.current?.select();
  }, [value]);

  // So does what is typed after another page was shown.
  useLayoutEffect(() => element.current?.select(), []);

  const handleKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    onKeyDown?.(event);
    // They walk through what was found; the caret would only lose the selection.
    if (event.key === 'ArrowUp' || event.key === 'ArrowDown') event.preventDefault();
    // Typed over the selected text, one more Enter would wipe it out while it is being searched for.
    if (event.key === 'Enter' && value.endsWith('\n')) {
      event.preventDefault();
      event.currentTarget.select();
    }
  };

  return (
    <div className={clsx('search', 'js-search', 'search-bar-sales', focused && 'focused', className)}>
      <div className="form-control">
        <Textarea
          ref={mergedRef}
          autoFocus
          tabIndex={0}
          data-test="searchbar"
          aria-label={placeholder}
          className={clsx(field.field, disabled && field.disabled)}
          rows={1}
          maxLength={255}
          spellCheck={false}
          autoComplete="off"
          value={value.replaceAll('\n', '')}
          placeholder={placeholder}
          disabled={disabled}
          onChange={(event) => onChange(event.target.value)}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          onKeyDown={handleKeyDown}
          onMouseDown={onMouseDown}
        />
        <Icon name="search" />
        <IconButton
          icon={Icons.Close20}
          iconProps={{ size: 20 }}
          variant="onlyIcon"
          dataTestId="searchbar-clear"
          tabIndex={-1}
          disabled={disabled}
          aria-label={sharedUiTxt('input.clear')}
          onMouseDown={keepFocus}
          onClick={() => {
            onChange('');
            element.current?.focus();
          }}
        />
      </div>
    </div>
  );
}
