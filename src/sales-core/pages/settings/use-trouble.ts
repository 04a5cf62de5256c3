import { useEffect, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';

const LOOK_AGAIN = 3000;

/** Why a device doesn't answer, for as long as somebody looks. `ask` reaches the device itself each time. */
export function useTrouble(ask: () => Promise<unknown>): unknown {
  const [trouble, setTrouble] = useState<unknown>();
  const latest = useLatest(ask);
  useEffect(() => {
    let isShown = true;
    let timer: ReturnType<typeof setTimeout>;
    async function look() {
      const found = await latest.current().then(
        () => undefined,
        (failure: unknown) => failure ?? new Error(),
      );
      if (!isShown) return;
      setTrouble(found);
      timer = setTimeout(look, LOOK_AGAIN);
    }
    void look();
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [latest]);
  return trouble;
}
