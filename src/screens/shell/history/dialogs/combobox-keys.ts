/*
 * Turns key presses in a suggestion field into calls to its owner. The returned handler keeps no
 * state: it reads the values given to comboboxKeys and answers through the callbacks, so it has to
 * be built again whenever they change.
 */
import type { KeyboardEvent } from 'react';
import { nextRowIndex } from '#shared/page/row-steps.ts';

type Options = {
  isOpen: boolean;
  suggestions: number;
  active?: number;
  /** The typed text. */
  text: string;
  /**
   * The number of chips; Backspace in an empty field removes the last one.
   */
  chosen: number;
  setOpen: (isOpen: boolean) => void;
  setActive: (index: number) => void;
  choose: (index: number) => void;
  submit: () => void;
  removeLast: () => void;
};

/** The keys of a text field with suggestions, whose chosen values are shown as chips. */
export function comboboxKeys(options: Options) {
  const { isOpen, suggestions, active, text, chosen, setOpen, setActive, choose, submit, removeLast } = options;
  const isActive = isOpen && active !== undefined;

  return (event: KeyboardEvent) => {
    const { key, ctrlKey, nativeEvent } = event;
    // During composition, Enter confirms the text of the input method and must not choose a
    // suggestion.
    if (ctrlKey || nativeEvent.isComposing) return;
    if (key === 'Enter') {
      event.preventDefault();
      if (isActive) choose(active);
      else submit();
    } else if (key === 'Escape' && isOpen) {
      event.preventDefault();
      // Only an open list holds Escape back; the next press reaches the window.
      event.stopPropagation();
      // The windows listen below React.
      nativeEvent.stopImmediatePropagation();
      setOpen(false);
    } else if ((key === 'ArrowDown' || key === 'ArrowUp') && suggestions > 0) {
      event.preventDefault();
      setOpen(true);
      setActive(nextRowIndex(active, key === 'ArrowDown' ? 1 : -1, suggestions)!);
    } else if ((key === 'Home' || key === 'End') && isActive) {
      event.preventDefault();
      setActive(key === 'Home' ? 0 : suggestions - 1);
    } else if (key === 'Backspace' && text === '' && chosen > 0) removeLast();
  };
}
