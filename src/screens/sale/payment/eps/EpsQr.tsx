import { type FormEvent, useEffect, useState } from 'react';
import { paymentTypesName } from '#payments/model/eps.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Box, Button, Input } from '#ui-kit/index.ts';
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
  const [typed, setTyped] = useState('');
  useEffect(() => receiveScans((code) => void dispatch(epsActions.setQrToken(code.trim()))), [dispatch]);
  /** By hand, or by a scanner as slow as one. */
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const code = cyrillicToLatin(typed.trim());
    if (code) dispatch(epsActions.setQrToken(code));
  };
  return (
    <Flex direction="column" align="center" css={{ gap: 24 }}>
      <QrBlock />
      <Text variant="lightboxText" css={{ textAlign: 'center' }}>
        {uikitTxt('eps-qr.scan-qr-code-from-app')} {paymentTypesName(selectedEps)}
      </Text>
      <form onSubmit={submit}>
        <Input
          autoFocus
          autoComplete="off"
          inputSize="large"
          dataTestId="eps-code"
          placeholder={uikitTxt('eps-qr.type-code')}
          ariaLabel={uikitTxt('eps-qr.type-code')}
          value={typed}
          onChange={setTyped}
        />
      </form>
      <Button view="primary-danger" testId="eps-cancel" onClick={onClose}>
        {uikitTxt('eps-qr.cancel-button')}
      </Button>
    </Flex>
  );
}
