/*
 * Leads the cashier from a card's code to a card that pays. A code comes from the scanner or from
 * the form, and both ways end in `getGiftCard`; the found card is read back from the store, where
 * `mode` decides between the form and the review buttons. A failed request comes back as an error
 * on the form's field. Applying accepts the loaded card and closes; unmounting drops the loaded
 * one.
 */
import { useEffect } from 'react';
import { ErrorMessage } from '#api/errors.ts';
import { wordsOf } from '#shared/errors/for-cashier.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveCards } from '#shared/page/scanner.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button, Modal, Notification } from '#ui-kit/index.ts';
import { useGetGiftCard } from '../hooks.ts';
import { giftCardSelectors, giftCardSlice } from '../state.ts';
import { giftcardsTxt } from '../texts.ts';
import { AddGiftCardForm } from './AddGiftCardForm.tsx';
import { GiftCardInfo } from './GiftCardInfo.tsx';
import { ADD_GIFT_CARD_FORM_INPUT_NAME, useGiftCardForm } from './use-gift-card-form.ts';

export const UNKNOWN_FORM_ERROR = giftcardsTxt('giftcards.unknown-form-error');
export const NETWORK_ERROR_TEXT = giftcardsTxt('giftcards.network-error-text');

/**
 * Takes whatever was thrown, also null: a network failure has its own text, then come the words
 * that `wordsOf` finds, and the general text is the last resort.
 */
function textOf(failure: unknown): string {
  const { message } = (failure ?? {}) as { message?: string };
  if (message === ErrorMessage.NetworkError) return NETWORK_ERROR_TEXT;
  return wordsOf(failure) ?? UNKNOWN_FORM_ERROR;
}

const { acceptGiftCard, dropLoadedGiftCard } = giftCardSlice.actions;

type Props = {
  /** What is to be paid, in kopecks. */
  requiredSum: number;
  onClose: () => void;
};

/** A card is scanned or typed, reviewed, and then pays. To be shown only while it is open. */
export function GiftCardModal({ requiredSum, onClose }: Props) {
  const dispatch = useAppDispatch();
  const mode = useAppSelector(giftCardSelectors.giftCardModalMode);
  const card = useAppSelector(giftCardSelectors.loadedGiftcard);
  const canPay = useAppSelector(giftCardSelectors.canLoadedGiftcardPay);
  // The form and the request refer to each other. `getGiftCard` is declared only below, which
  // works because this callback runs on submit, after the render has finished.
  const form = useGiftCardForm((values) => getGiftCard(values[ADD_GIFT_CARD_FORM_INPUT_NAME]));
  const { getGiftCard, isPendingGiftcardRequest } = useGetGiftCard({
    onError: (failure) => form.setError(ADD_GIFT_CARD_FORM_INPUT_NAME, { message: textOf(failure) }),
  });

  // The effect below reaches this through `current`, so the card and the pending flag needn't be
  // among its dependencies. There they would rerun its cleanup, which drops the card that has just
  // been loaded.
  const lookUp = useLatest((code: string) => {
    // A code scanned during a request is ignored, not queued.
    if (isPendingGiftcardRequest) return;
    if (card) dispatch(dropLoadedGiftCard());
    runInBackground(getGiftCard(code), 'Подарочная карта не проверена');
  });
  useEffect(() => {
    const stop = receiveCards((code) => lookUp.current(code));
    return () => {
      stop();
      dispatch(dropLoadedGiftCard());
    };
  }, [dispatch, lookUp]);

  // Accepting comes first: it takes the loaded card from the store, and closing unmounts the
  // modal, whose cleanup drops that card.
  const apply = () => {
    dispatch(acceptGiftCard());
    onClose();
  };
  const isReview = mode === 'REVIEW';
  return (
    <Modal
      open
      title={giftcardsTxt('gift-card.title')}
      dataTestId="giftcard-modal"
      onClose={onClose}
      options={{
        autoFocusable: true,
        footer: isReview ? undefined : null,
        cancelButton: (
          <Button
            view="secondary"
            size="medium"
            fullWidth
            autoFocus={!canPay}
            testId="giftcard-another"
            onClick={() => dispatch(dropLoadedGiftCard())}
          >
            {giftcardsTxt('gift-card-modal.another')}
          </Button>
        ),
        okButton: (
          <Button size="medium" fullWidth autoFocus disabled={!canPay} testId="giftcard-apply" onClick={apply}>
            {giftcardsTxt('gift-card-modal.apply')}
          </Button>
        ),
      }}
    >
      {!isReview && (
        <AddGiftCardForm
          isLoading={isPendingGiftcardRequest}
          formProps={{ ...form, errorText: form.errors[ADD_GIFT_CARD_FORM_INPUT_NAME]?.message }}
        />
      )}
      {card && (
        <GiftCardInfo
          cardProps={card}
          payInfoProps={{ amount: requiredSum, currentBalance: card.currentBalance ?? 0, status: card.status }}
        />
      )}
      {card?.status === 'CAN_BE_USED' && !canPay && (
        <Notification type="warning">{giftcardsTxt('gift-card-modal.empty')}</Notification>
      )}
    </Modal>
  );
}
