import { Box, Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';
import { Section } from './Section.tsx';

export const GiftCard = (props: { onGiftCardButtonClick: () => void; disabled?: boolean; obstacle?: string }) => (
  <Box width="50%" minWidth="max-content" className={styles.short}>
    <Section type="GiftCard" title={paymentTxt('gift-card.heading')} obstacle={props.obstacle}>
      <Button fullWidth view="secondary" tabIndex={45} disabled={props.disabled} onClick={props.onGiftCardButtonClick}>
        {paymentTxt('gift-card.heading')}
      </Button>
    </Section>
  </Box>
);
