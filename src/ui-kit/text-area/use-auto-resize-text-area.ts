import { type RefObject, useEffect } from 'react';

/** Keeps the area as high as its text, after each edit anywhere in the page and each resize of the window. */
export function useAutoResizeTextArea(ref: RefObject<HTMLTextAreaElement | null>) {
  useEffect(() => {
    const resize = () => {
      const area = ref.current;
      if (!area) return;
      area.style.height = 'auto';
      const border = Number.parseFloat(getComputedStyle(area).borderTopWidth) || 0;
      area.style.height = `${area.scrollHeight + 2 * border}px`;
    };
    window.addEventListener('input', resize);
    window.addEventListener('resize', resize);
    return () => {
      window.removeEventListener('input', resize);
      window.removeEventListener('resize', resize);
    };
  }, [ref]);
}
