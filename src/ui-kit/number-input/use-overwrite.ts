import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Whoever comes to a number, by key, mouse or touch, types another one: the old one is selected whole. So is one that comes
 * from elsewhere while the field has the focus. A further click puts the caret. `text`: what its caller has it show.
 */
export function useOverwrite(ref: RefObject<HTMLInputElement | null>, text?: string) {
  const typed = useRef<string>(undefined);

  useLayoutEffect(() => {
    const field = ref.current!;
    const listening = new AbortController();
    const select = () => {
      // What was refused is put right where the cashier has left it.
      if (!field.matches('[data-refused]')) field.select();
    };
    let isEntered = false;
    field.addEventListener('focus', select, listening);
    field.addEventListener('mousedown', () => (isEntered = document.activeElement !== field), listening);
    field.addEventListener(
      'click',
      ({ detail }) => {
        // The press has put a caret since the focus came. Whoever has drawn over some digits means those.
        const isCaret = field.selectionStart === field.selectionEnd;
        if (detail > 1 || (isEntered && isCaret)) select();
        isEntered = false;
      },
      listening,
    );
    field.addEventListener('input', () => (typed.current = field.value), listening);
    return () => listening.abort();
  }, [ref]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each text that the field gets
  useLayoutEffect(() => {
    const field = ref.current!;
    if (document.activeElement === field && field.value !== typed.current) field.select();
    typed.current = undefined;
  }, [text]);
}
