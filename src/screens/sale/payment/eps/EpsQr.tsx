import { useEffect, useRef } from 'react';
import { paymentTypesName } from '#payments/model/eps.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Box, Button } from '#ui-kit/index.ts';
import { Flex, Icon, Text } from '#ui-kit/legacy/primitives/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import styles from './Eps.module.css';
import { epsActions, useEps, useEpsDispatch } from './state.ts';

export const QrBlock = () => (
  <Box className={styles.sign}>
    <Icon name="qr" />
  </Box>
);

/** Waits for the code that the customer's application shows. */
export function EpsQr({ onClose }: { onClose: () => void }) {
  const { selectedEps } = useEps();
  const dispatch = useEpsDispatch();
  const request = useRef<HTMLDivElement>(null);
  // An Enter that comes late must not cancel.
  useEffect(() => request.current?.focus(), []);
  useEffect(() => receiveScans((code) => void dispatch(epsActions.setQrToken(code.trim()))), [dispatch]);
  return (
    <Flex direction="column" align="center" css={{ gap: 24 }}>
      <QrBlock />
      <div ref={request} tabIndex={-1} className={styles.request}>
        <Text variant="lightboxText" css={{ textAlign: 'center' }}>
          {uikitTxt('eps-qr.scan-qr-code-from-app')} {paymentTypesName(selectedEps)}
        </Text>
      </div>
      <Button view="primary-danger" testId="eps-cancel" onClick={onClose}>
        {uikitTxt('eps-qr.cancel-button')}
      </Button>
    </Flex>
  );
}
