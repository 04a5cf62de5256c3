import { useEffect, useState } from 'react';
import { selectors as updateSelectors } from '#maintenance/update/page/state.ts';
import { BlockingModal, mapActionsByType } from '#screens/shell/version/index.ts';
import { IDLE_WINDOW } from '#shared/page/page-work.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { isAtWork } from '../session/at-work.ts';

const LOOK_AGAIN = 500;

/** Stops a version that may not be used any more, as soon as the customer at the till has been served. */
export function VersionBlock() {
  const isBlocked = useAppSelector(updateSelectors.isUpdateMessageBoxSuppressed) === true;
  const [isShown, setShown] = useState(false);
  const [isUpdating, setUpdating] = useState(false);

  useEffect(() => {
    if (!isBlocked) return setShown(false);
    const look = () => {
      if (isAtWork()) return;
      clearInterval(timer);
      setShown(true);
    };
    const timer = setInterval(look, LOOK_AGAIN);
    look();
    return () => clearInterval(timer);
  }, [isBlocked]);

  // A product would come into a receipt that nobody sees, and hold the update up.
  useEffect(() => (isShown ? receiveScans(() => {}) : undefined), [isShown]);

  // Nobody can sell before it: a failure has to say what to do.
  async function update() {
    setUpdating(true);
    await mapActionsByType('update')();
    setUpdating(false);
  }
  return (
    <BlockingModal
      open={isShown}
      dataTestId="version-block"
      options={{ containerProps: IDLE_WINDOW }}
      isDownloading={isUpdating}
      onUpdateAction={update}
      onCancelUpdate={() => setUpdating(false)}
    />
  );
}
