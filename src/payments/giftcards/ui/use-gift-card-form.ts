/*
 * Holds the one field of the gift card form and decides when its text may go to
 * `onSubmitGiftCard`. The submit event and Enter share `submit`, which first stops blank text and
 * then lets the schema judge the rest; the callback runs only when both agree. The caller can put
 * its own error on the field with `setError`, and the next edit through `handleChange` removes it.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import type { KeyboardEvent, SyntheticEvent } from 'react';
import { useForm } from 'react-hook-form';
import { object, string } from 'yup';
import { runInBackground } from '#shared/logger/logger.ts';
import { giftcardsTxt } from '../texts.ts';

export const ADD_GIFT_CARD_FORM_INPUT_NAME = 'giftCardName';
export const MAX_NUMBER_LENGTH = 255;

const MISSING = giftcardsTxt('gift-card-form.certificate-number-placeholder');

/**
 * A number of 255 characters passes, one of 256 doesn't.
 */
export const giftCardFormSchema = object({
  [ADD_GIFT_CARD_FORM_INPUT_NAME]: string()
    .required(giftcardsTxt('giftcards.certificate-number-placeholder'))
    .min(1, MISSING)
    .max(MAX_NUMBER_LENGTH, giftcardsTxt('giftcards.number-max-length-error'))
    .label(giftcardsTxt('giftcards.certificate-number-label')),
});

export type GiftCardFormValues = { [ADD_GIFT_CARD_FORM_INPUT_NAME]: string };

const EMPTY: GiftCardFormValues = { [ADD_GIFT_CARD_FORM_INPUT_NAME]: '' };

/** The number of a gift card, scanned or typed. */
export function useGiftCardForm(onSubmitGiftCard: (values: GiftCardFormValues) => unknown) {
  const form = useForm<GiftCardFormValues>({
    mode: 'onChange',
    defaultValues: EMPTY,
    resolver: yupResolver(giftCardFormSchema),
  });
  const { register, reset, getFieldState, setError, clearErrors, setValue, getValues, handleSubmit, watch } = form;
  const { errors } = form.formState;

  function submit(event: SyntheticEvent) {
    event.preventDefault();
    // `required` turns down only the empty string, so blanks alone have to be caught before the
    // schema.
    if (getValues(ADD_GIFT_CARD_FORM_INPUT_NAME).trim() === '') {
      setError(ADD_GIFT_CARD_FORM_INPUT_NAME, { message: MISSING }, { shouldFocus: true });
      return;
    }
    runInBackground(handleSubmit(onSubmitGiftCard)(), 'Подарочная карта не проверена');
  }
  return {
    register,
    reset,
    getFieldState,
    setError,
    errors,
    value: watch(ADD_GIFT_CARD_FORM_INPUT_NAME),
    required: errors[ADD_GIFT_CARD_FORM_INPUT_NAME] !== undefined,
    onSubmit: submit,
    onKeyDown(event: KeyboardEvent) {
      if (event.key === 'Enter') submit(event);
    },
    handleChange(text: string) {
      // Without `shouldValidate` this call checks nothing, so it raises no new error while the
      // number is being entered.
      setValue(ADD_GIFT_CARD_FORM_INPUT_NAME, text);
      clearErrors();
    },
  };
}
