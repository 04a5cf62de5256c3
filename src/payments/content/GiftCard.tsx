import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Box, Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';
import { Section } from './Section.tsx';

export function GiftCard(props: { onGiftCardButtonClick: () => void; disabled?: boolean; obstacle?: string }) {
  const id = useUniqueId();
  return (
    <Box width="50%" minWidth="max-content" className={styles.short}>
      <Section type="GiftCard" title={paymentTxt('gift-card.heading')} obstacle={props.obstacle} buttonId={id}>
        <Button
          id={id}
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
