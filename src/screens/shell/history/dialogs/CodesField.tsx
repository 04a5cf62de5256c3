/*
 * Lets the user pick codes in a text field with suggestions and shows the chosen ones as chips
 * below. The typed text, the open state and the highlighted index live here, while the chosen
 * codes belong to the owner and change through onChange. The suggestions are filtered anew on each
 * render. Keys go through comboboxKeys and clicks call choose directly, so both ways of picking
 * end in the same update.
 */
import { useState } from 'react';
import { marksService } from '#shared/domain/marks/service.ts';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Chip, Chips, Input } from '#ui-kit/index.ts';
import { comboboxKeys } from './combobox-keys.ts';
import styles from './HistoryDialog.module.css';

type Props = {
  label: string;
  placeholder?: string;
  /** All codes that can be chosen. */
  codes: readonly string[];
  chosen: readonly string[];
  removeLabel: string;
  onChange: (chosen: readonly string[]) => void;
  /** A typed text that is none of the codes. */
  onUnknown: (text: string) => void;
};

/** Without its key, and by its end: that tells one piece from the next. */
function shortCode(code: string): string {
  const text = marksService.getGtinWithSerial(code) ?? code;
  // 20 characters stay whole; 21 become an ellipsis and the last 16. This is for display only:
  // onChange and the chip's title get the full code.
  return text.length > 20 ? `…${text.slice(-16)}` : text;
}

/** Chooses among known codes or serial numbers, by a part of them. */
export function CodesField(props: Props) {
  const { label, placeholder, codes, chosen, removeLabel, onChange, onUnknown } = props;
  const listId = useUniqueId();
  const [text, setText] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [active, setActive] = useState<number>();
  const typed = text.trim().toLowerCase();
  // An empty text matches every code, so an arrow key can open the list before anything is typed.
  // Leaving out the chosen codes keeps one from being added twice.
  const suggestions = codes.filter((code) => !chosen.includes(code) && code.toLowerCase().includes(typed));

  function choose(code: string | undefined) {
    if (code === undefined) return;
    onChange([...chosen, code]);
    setText('');
    setActive(undefined);
    setOpen(false);
  }
  function submit() {
    if (!typed) return;
    // With 'ab12' and 'ab34', typing 'b1' picks the first at once, while 'ab' fits both and goes
    // to onUnknown, just as a text without a match does.
    if (suggestions.length === 1) choose(suggestions[0]);
    else onUnknown(text);
  }
  const handleKeyDown = comboboxKeys({
    ...{ isOpen, active, text, setOpen, setActive, submit },
    suggestions: suggestions.length,
    chosen: chosen.length,
    choose: (index) => choose(suggestions[index]),
    removeLast: () => onChange(chosen.slice(0, -1)),
  });
  // An option prevents the default of mouse down so that the input keeps its focus; otherwise the
  // blur would close the list before the click arrived.
  return (
    <div className={styles.codes}>
      <Input
        role="combobox"
        ariaLabel={label}
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-activedescendant={isOpen && active !== undefined ? `${listId}-${active}` : undefined}
        autoComplete="off"
        placeholder={placeholder}
        value={text}
        onChange={(next) => {
          setText(next);
          // The new text gives another list, where the old index could point at a different code.
          setActive(undefined);
          setOpen(next !== '');
        }}
        onBlur={() => setOpen(false)}
        onKeyDown={handleKeyDown}
      />
      {isOpen && suggestions.length > 0 && (
        <div role="listbox" id={listId} aria-label={label} className={styles.suggestions}>
          {suggestions.map((code, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the keys
            <div
              key={code}
              role="option"
              tabIndex={-1}
              id={`${listId}-${index}`}
              aria-selected={index === active}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => choose(code)}
            >
              {shortCode(code)}
            </div>
          ))}
        </div>
      )}
      {chosen.length > 0 && (
        <Chips className={styles.chosen}>
          {chosen.map((code) => (
            <Chip
              key={code}
              title={code}
              removeLabel={removeLabel}
              onRemove={() => onChange(chosen.filter((one) => one !== code))}
            >
              {shortCode(code)}
            </Chip>
          ))}
        </Chips>
      )}
    </div>
  );
}
