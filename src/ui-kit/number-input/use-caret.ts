import { type RefObject, useEffect, useRef } from 'react';

/**
 * Keeps the caret when a field shows another text than the one just typed, where the browser would put it at the end:
 * a refused edit leaves it where it was, a shortened text where the edit left it.
 */
export function useCaret(ref: RefObject<HTMLInputElement | null>) {
  const beforeEdit = useRef({ text: '', start: 0, end: 0 });

  useEffect(() => {
    const field = ref.current;
    if (!field) return;
    const remember = () => {
      beforeEdit.current = { text: field.value, start: field.selectionStart ?? 0, end: field.selectionEnd ?? 0 };
    };
    field.addEventListener('beforeinput', remember);
    return () => field.removeEventListener('beforeinput', remember);
  }, [ref]);

  return function keepCaret() {
    const field = ref.current;
    if (!field) return;
    const typed = field.value;
    const caret = field.selectionStart ?? typed.length;
    // By then the field has its text.
    queueMicrotask(() => {
      if (field.value === typed || document.activeElement !== field) return;
      const { text, start, end } = beforeEdit.current;
      if (field.value === text) field.setSelectionRange(start, end);
      else field.setSelectionRange(caret, caret);
    });
  };
}
