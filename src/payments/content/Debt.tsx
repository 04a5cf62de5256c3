/*
 * Offers to put the sale on the buyer's debt, with one button inside a short section that can also
 * carry an obstacle.
 */
import { Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

/** The sale goes on the buyer's debt. */
export function Debt(props: { onPayDebt: () => void; disabled?: boolean; obstacle?: string }) {
  const { onPayDebt, disabled = false, obstacle } = props;
  // `obstacle` goes to the section alone; the button heeds only `disabled`.
  return (
    <Section type="Debt" title={paymentTxt('debt.title')} obstacle={obstacle} isShort>
      <Button fullWidth view="secondary" testId="pay-debt" tabIndex={60} disabled={disabled} onClick={onPayDebt}>
        {paymentTxt('debt.title')}
      </Button>
    </Section>
  );
}
