/*
 * Shows a ready QR picture in the middle, with the words on how to scan it below.
 */
import { Box } from '../../legacy/styles/Box.ts';
import { sdTokens } from '../../legacy/styles/sd-tokens.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { SdText } from './SdText.ts';

/** In layout pixels; whoever draws the picture multiplies by the screen's pixel ratio. */
export const QrCodeSize = 300;

/**
 * Width and height are fixed, so the place is kept while the picture loads. At a pixel ratio of 2
 * a source of 600 by 600 pixels fills the 300 exactly and stays sharp.
 */
export function QrCode({ qrCodeSrc }: { qrCodeSrc: string }) {
  return (
    <Box css={{ mt: 94, textAlign: 'center' }}>
      <Box
        as="img"
        data-test="qrcode"
        alt="qr-code"
        src={qrCodeSrc}
        width={QrCodeSize}
        height={QrCodeSize}
        css={{ display: 'block', mx: 'auto', mb: 70, background: sdTokens.color.secondaryBackground }}
      />
      <SdText variant="bigDescription" css={{ color: sdTokens.color.textPrimary }}>
        {uikitTxt('qr-code.scan-code-instruction')} <br /> {uikitTxt('qr-code.phone-text')}
      </SdText>
    </Box>
  );
}
