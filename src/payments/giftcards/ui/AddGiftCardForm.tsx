/*
 * Shows the field for a gift card number, with the error or the loader below it. Values, checks
 * and submitting belong to the form hook, whose functions arrive in `formProps`; this component
 * adds just the handling of focus. `isLoading` drives that: it disables the field and moves the
 * focus to the frame, then brings it back once the lookup is over.
 */
import { useMergeRefs } from '@floating-ui/react';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, Icon, Input, Loader, Text } from '#ui-kit/index.ts';
import { giftcardsTxt } from '../texts.ts';
import styles from './GiftCards.module.css';
import { ADD_GIFT_CARD_FORM_INPUT_NAME, MAX_NUMBER_LENGTH, type useGiftCardForm } from './use-gift-card-form.ts';

type Props = {
  isLoading?: boolean;
  formProps: Pick<
    ReturnType<typeof useGiftCardForm>,
    'onSubmit' | 'onKeyDown' | 'register' | 'handleChange' | 'reset' | 'required'
  > & { errorText?: string };
};

export function AddGiftCardForm({ isLoading = false, formProps }: Props) {
  // `register` below supplies the ref, name and blur handler, while changes go through
  // `handleChange`.
  const { onSubmit, onKeyDown, register, handleChange, reset, errorText, required } = formProps;
  const { ref, name, onBlur } = register(ADD_GIFT_CARD_FORM_INPUT_NAME);
  const field = useRef<HTMLInputElement>(null);
  const frame = useRef<HTMLDivElement>(null);

  // Resets the form on unmount. The cleanup also runs if `reset` becomes a different function, so
  // it has to stay the same between renders, or typed text could be lost.
  useEffect(() => () => reset(), [reset]);
  // A layout effect runs right after the DOM update and before the paint, which leaves the least
  // time for a key press to land elsewhere. It also runs on mount, so a scanner or keyboard can
  // type at once.
  useLayoutEffect(() => {
    // A disabled field loses the focus, and one more Enter would press whatever has got it.
    (isLoading ? frame : field).current?.focus();
    // After a refusal the next number takes its place.
    if (!isLoading) field.current?.select();
  }, [isLoading]);

  // The frame's `tabIndex` of -1 lets code focus it but keeps it out of the Tab order; without it,
  // `focus()` on the frame would do nothing. The input needs two refs, the form's and the local
  // one, so they are merged. The form has no button of its own here: Enter in the field submits
  // it.
  return (
    <Flex ref={frame} tabIndex={-1} direction="column" alignItems="center" gap={16} className={styles.frame}>
      <Icon data={Icons.QrIllustration} size={60} aria-hidden="true" />
      <Text align="center">{giftcardsTxt('add-gift-card-form.scan-or-enter-certificate-number')}</Text>
      <form noValidate className={styles.form} onSubmit={onSubmit}>
        <Input
          ref={useMergeRefs([ref, field])}
          name={name}
          type="text"
          inputSize="large"
          autoComplete="off"
          placeholder={giftcardsTxt('add-gift-card-form.certificate-number-placeholder')}
          ariaLabel={giftcardsTxt('giftcards.certificate-number-label')}
          maxLength={MAX_NUMBER_LENGTH}
          disabled={isLoading}
          required={required}
          isError={Boolean(errorText)}
          dataTestId="add-giftcard-input"
          onKeyDown={onKeyDown}
          onBlur={onBlur}
          onChange={handleChange}
        />
        {errorText && (
          <Text role="alert" variant="body-s" className={styles.error} dataTestId="error-message">
            {errorText}
          </Text>
        )}
      </form>
      {isLoading && <Loader dataTestId="add-giftcard-loader" />}
    </Flex>
  );
}
