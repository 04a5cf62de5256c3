import { useEffect, useState } from 'react';
import { applicationContextService } from '#shared/page/application-context.ts';

/**
 * Whether a `display` that the customer looks at shows a test code, and how to change that. It ends with the settings
 * page, and with the next change of the receipt: a customer would take it for his own. `display` stays the same.
 */
export function useTestCode(display: { show(): void; clear(): void }) {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    if (!isShown) return;
    display.show();
    const stop = applicationContextService.receiptReducer?.subscribe?.(() => setShown(false));
    return () => {
      stop?.();
      display.clear();
    };
  }, [isShown, display]);
  return [isShown, setShown] as const;
}
