import { type ComponentProps, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { MarkQueue } from '#receipt/host.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { showAlert } from '#ui-kit/alert/index.ts';
import { createKegStore, isVolumeMissing, type SearchAssortment } from '../../create-keg-store.ts';
import type { BeerKeg } from '../../keg-dao.ts';
import { beerKegsStore, removeKeg } from '../../kegs-store.ts';
import { isOnTapOf, type NewKeg } from '../../tap-connection.ts';
import { beerKegsTxt } from '../../texts.ts';
import { BeerKegDeleteDialog } from './BeerKegsList.tsx';
import { ScanKegMark } from './ScanKegMark.tsx';
import { SetKegDescription } from './SetKegDescription.tsx';

/** What the creation of a keg needs of its host. */
export type KegCreation = {
  openSettings: () => void;
  searchAssortment: SearchAssortment;
  onCreate: (keg: NewKeg) => Promise<void>;
  /** For kegs alone: each check ends with an empty queue. */
  validationQueue: MarkQueue;
  /** Gets the reason why a keg may not be sold. */
  onUnavailableSaleMarked: (reason: string) => void;
  /** Takes the position out that lacks a keg. */
  onDelete?: () => void;
};
type Props = KegCreation & Pick<ComponentProps<typeof ScanKegMark>, 'beer'> & { onClose: () => void | Promise<void> };

/** The kegs that the new one may take the place of: those of its tap or, where nobody names the taps, of its beer. */
async function findFormer(added: NewKeg): Promise<readonly BeerKeg[]> {
  try {
    await beerKegsStore.loadKegs();
  } catch (failure) {
    logger.error('Не удалось загрузить кеги', failure);
  }
  return beerKegsStore.state.kegs.filter((keg) => isOnTapOf(keg, added));
}

/** Connects a keg: its code is scanned and checked, then it is described, and the empty one is taken off. */
export function CreateKeg(props: Props) {
  const { openSettings, onClose, onCreate, searchAssortment, validationQueue, onUnavailableSaleMarked } = props;
  const step = useSelector(createKegStore, (state) => state.step);
  const [[former, ...others], setFormer] = useState<readonly BeerKeg[]>([]);
  /** Also told to a second key before the next drawing. */
  const isSaving = useRef(false);

  // Each step is a window of its own, and the last one knows only of the step before.
  const [before] = useState(() => document.activeElement as HTMLElement | null);
  useEffect(
    () => () =>
      queueMicrotask(() => {
        if (document.activeElement === document.body) before?.focus();
      }),
    [before],
  );

  useLayoutEffect(() => createKegStore.setSearchAssortment(searchAssortment), [searchAssortment]);

  async function close() {
    createKegStore.resetState();
    try {
      await onClose();
    } catch (failure) {
      logger.error('Не удалось закрыть диалог создания кеги', failure);
    }
  }
  async function save() {
    if (isSaving.current) return;
    const { keg } = createKegStore.state;
    if (!createKegStore.validateForm()) {
      document.getElementById(isVolumeMissing(keg) ? 'keg-volume' : 'keg-expired')?.focus();
      return;
    }
    isSaving.current = true;
    const onItsTap = await findFormer(keg);
    try {
      await onCreate(keg);
    } catch (failure) {
      isSaving.current = false;
      logger.error('Не удалось создать кегу', failure);
      return void showAlert({ type: 'error', content: wordsForCashier(failure) });
    }
    await goOn(onItsTap);
  }
  async function goOn(left: readonly BeerKeg[]) {
    if (left.length === 0) return close();
    setFormer(left);
  }

  if (former) {
    return (
      <BeerKegDeleteDialog
        key={former.id}
        id="former-keg"
        title={beerKegsTxt('create-keg.remove-former')}
        keg={former}
        onDelete={() => {
          removeKeg(former.id);
          void goOn(others);
        }}
        onCancel={() => void goOn(others)}
      />
    );
  }
  if (step === 'DESCRIPTION') {
    return <SetKegDescription onClose={() => void close()} onSubmit={() => void save()} />;
  }
  return (
    <ScanKegMark
      validationQueue={validationQueue}
      onRefused={onUnavailableSaleMarked}
      onClose={() => void close()}
      onDelete={props.onDelete}
      openSettings={openSettings}
      beer={props.beer}
    />
  );
}
