import { Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

export function Mixed({ disabled, handleSubmit }: { disabled?: boolean; handleSubmit: () => void }) {
  return (
    <Section title={paymentTxt('mixed.payment-heading')}>
      <Button fullWidth view="secondary" testId="pay-mixed" tabIndex={40} disabled={disabled} onClick={handleSubmit}>
        {paymentTxt('mixed.mixed-button')}
      </Button>
    </Section>
  );
}
