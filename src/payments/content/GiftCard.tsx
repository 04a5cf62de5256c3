import { Box, Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

export function GiftCard(props: { onGiftCardButtonClick: () => void; disabled?: boolean; obstacle?: string }) {
  return (
    <Box width="50%" minWidth="max-content">
      <Section type="GiftCard" title={paymentTxt('gift-card.heading')} obstacle={props.obstacle}>
        <Button
          fullWidth
          view="secondary"
          tabIndex={45}
          disabled={props.disabled}
          onClick={props.onGiftCardButtonClick}
        >
          {paymentTxt('gift-card.heading')}
        </Button>
      </Section>
    </Box>
  );
}
