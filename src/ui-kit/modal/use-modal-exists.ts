import { useEffect, useState } from 'react';
import { checkModalElement } from '#shared/page/focus.ts';

/** Whether any window is open; follows the page's elements, so it lags behind a key press that opens or closes one. */
export function useModalExists() {
  const [exists, setExists] = useState(checkModalElement);
  useEffect(() => {
    const check = () => setExists(checkModalElement());
    check();
    const observer = new MutationObserver(check);
    observer.observe(document.body, { childList: true });
    return () => observer.disconnect();
  }, []);
  return exists;
}
