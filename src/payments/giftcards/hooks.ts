/*
 * Connects gift card components to the store: looking a card up, deciding whether this way of
 * paying is offered, and working out what the reviewed card would leave to pay. The lookup result
 * goes into the slice, and the coverage hook reads it from there, so the two need no direct link.
 * A lookup still running when its component unmounts is aborted, and its failure is not reported.
 */
import { useEffect, useRef, useState } from 'react';
import { calcGiftCardsCoverage } from '#shared/domain/gift-cards.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { giftCardSelectors, giftCardSlice } from './state.ts';

type Callbacks = { onSuccess?: () => unknown; onError?: (failure: unknown) => void };

export function useGetGiftCard({ onSuccess, onError }: Callbacks = {}) {
  const dispatch = useAppDispatch();
  const isPendingGiftcardRequest = useAppSelector(giftCardSelectors.isPendingGiftcardRequest);
  // Does nothing until the first lookup and then holds the stopper of the latest one. The cleanup
  // reads it at unmount, not at mount, so it gets the current stopper.
  const stop = useRef(() => {});
  // An answer that nobody waits for any more changes nothing.
  useEffect(() => () => stop.current(), []);

  async function getGiftCard(name: string): Promise<void> {
    // Aborting makes `unwrap` reject like a real failure. This flag tells the two apart, so
    // `onError` stays silent after an unmount.
    let isStopped = false;
    const request = dispatch(giftCardSlice.actions.getGiftCardDetails(name));
    stop.current = () => {
      isStopped = true;
      request.abort();
    };
    try {
      // The dispatched promise resolves even if the lookup failed; `unwrap` turns that into a
      // throw. `onSuccess` is awaited in the same block, so its failure goes to `onError` too.
      await request.unwrap();
      await onSuccess?.();
    } catch (failure) {
      if (!isStopped) onError?.(failure);
    }
  }
  return { getGiftCard, isPendingGiftcardRequest };
}

type Facts = {
  /** A sale, else a return. */
  isDemand: boolean;
  prepaidSum: number;
  isGiftCardEnabled: boolean;
  hasGiftCard: boolean;
};

export const useGiftCardEnabled = ({ isDemand, prepaidSum, isGiftCardEnabled, hasGiftCard }: Facts): boolean =>
  isDemand && prepaidSum <= 0 && !hasGiftCard && isGiftCardEnabled;

export function useGiftCard(facts: Facts) {
  const isGiftCardPaymentTypeEnabled = useGiftCardEnabled(facts);
  const [open, setOpen] = useState(false);
  return {
    open,
    isGiftCardPaymentTypeEnabled,
    onOpenGiftCardModal() {
      // An applied card switches the payment type off, so it is checked separately; otherwise the
      // window could not be opened again for that card.
      if (facts.hasGiftCard || isGiftCardPaymentTypeEnabled) setOpen(true);
    },
    onClose: () => setOpen(false),
  };
}

/** What the reviewed card would leave to pay. */
export function useGiftCardsCoverage(requiredSum: Kopecks) {
  const card = useAppSelector(giftCardSelectors.loadedGiftcard);
  const isValid = useAppSelector(giftCardSelectors.isLoadedGiftcardValid);
  // Without a valid card the whole sum stays due.
  if (!card || !isValid) return { isFullCoverage: false, restSum: requiredSum };
  const { restSum } = calcGiftCardsCoverage([card], requiredSum);
  return { isFullCoverage: restSum === 0, restSum };
}
