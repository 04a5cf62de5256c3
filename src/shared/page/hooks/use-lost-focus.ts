import { useEffect } from 'react';
import { checkModalElement } from '../focus.ts';
import { useLatest } from './use-latest.ts';

/** In milliseconds: a window that closes gives the focus back a moment later. */
const RETURN_TIME = 10;

/** Puts the focus where the next key is meant to go, when its control has gone or a press beside all controls took it. */
export function useLostFocus(find: () => void) {
  const latest = useLatest(find);
  useEffect(() => {
    const look = () => {
      if (document.activeElement === document.body && !checkModalElement()) latest.current();
    };
    const lookSoon = () => setTimeout(look, RETURN_TIME);
    // Text that was marked stays marked.
    const lookAfterPress = () => getSelection()?.isCollapsed !== false && lookSoon();
    const observer = new MutationObserver(lookSoon);
    // Windows stand beside the page; a button that is disabled loses the focus too.
    observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] });
    document.addEventListener('click', lookAfterPress);
    return () => {
      observer.disconnect();
      document.removeEventListener('click', lookAfterPress);
    };
  }, [latest]);
}
