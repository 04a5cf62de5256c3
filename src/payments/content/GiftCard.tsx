/*
 * Offers payment by gift card as one secondary button in a short section, leaving the click to the
 * caller.
 */
import { Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

/**
 * The button stays enabled unless `disabled` is passed, even when `obstacle` is given.
 */
export const GiftCard = (props: { onGiftCardButtonClick: () => void; disabled?: boolean; obstacle?: string }) => (
  <Section type="GiftCard" title={paymentTxt('gift-card.heading')} obstacle={props.obstacle} isShort>
    <Button fullWidth view="secondary" tabIndex={45} disabled={props.disabled} onClick={props.onGiftCardButtonClick}>
      {paymentTxt('gift-card.heading')}
    </Button>
  </Section>
);
