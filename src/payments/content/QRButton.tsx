/*
 * Offers payment by QR code as a short section with one button; the caller decides when it is
 * disabled, which obstacle is shown and what a press does.
 */
import { Button } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import { Section } from './Section.tsx';

type Props = {
  disabled?: boolean;
  obstacle?: string;
  title?: string;
  onQrButtonClick: () => void;
  isCountryUz: boolean;
};

export function QRButton({ disabled, obstacle, title, onQrButtonClick, isCountryUz }: Props) {
  const titleQR = paymentTxt(isCountryUz ? 'qr-button.qr-code-label' : 'qr-button.qr-code-text');
  // A given title names both heading and button; without one, or with an empty one, both use the
  // label picked by `isCountryUz`.
  const heading = title
    ? paymentTxt('qr-button.qr-payment-title', { title })
    : paymentTxt('qr-button.payment-title', { titleQR });
  return (
    <Section type="Qr" title={heading} obstacle={obstacle} isShort>
      <Button fullWidth view="secondary" testId="pay-qr" tabIndex={50} disabled={disabled} onClick={onQrButtonClick}>
        {title || titleQR}
      </Button>
    </Section>
  );
}
