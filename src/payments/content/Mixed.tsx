/*
 * Offers a mixed payment as one button whose prominence depends on its place among the other ways.
 */
import { Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

type Props = {
  disabled?: boolean;
  /** It stands above the other ways. */
  isFirst?: boolean;
  handleSubmit: () => void;
};

/**
 * When first, the button is primary and its tab index of 25 precedes the card button's 30;
 * otherwise 40 puts it after.
 */
export function Mixed({ disabled, isFirst, handleSubmit }: Props) {
  return (
    <Section title={paymentTxt('mixed.payment-heading')} isShort={!isFirst}>
      <Button
        fullWidth
        view={isFirst ? 'primary' : 'secondary'}
        testId="pay-mixed"
        tabIndex={isFirst ? 25 : 40}
        disabled={disabled}
        onClick={handleSubmit}
      >
        {paymentTxt('mixed.mixed-button')}
      </Button>
    </Section>
  );
}
