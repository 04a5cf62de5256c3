import { type FormEvent, useEffect, useRef, useState } from 'react';
import { paymentTypesName, toPayCode } from '#payments/model/eps.ts';
import { $order } from '#payments/model/payment.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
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

/** Milliseconds in which a scanner reads the same telephone again: the code's first answer stands. */
const ONE_LOOK = 1500;
let lastScan = { code: '', at: Number.NEGATIVE_INFINITY };

/** Waits for the code that the customer's application shows. */
export function EpsQr({ onClose }: { onClose: () => void }) {
  const { selectedEps } = useEps();
  const dispatch = useEpsDispatch();
  const [typed, setTyped] = useState('');
  const isShown = useRef(false);
  // A product that was just scanned has closed the payment by the time of the next one.
  const [order] = useState($order.getState());
  /** Neither a product's code nor a buyer's card gets to the module. `at`: when it was scanned. */
  const take = useLatest(async (text: string, at?: number) => {
    const code = toPayCode(text);
    if (!code || (await order?.takeCode?.(text))) return;
    if (at !== undefined) {
      if (code === lastScan.code && at - lastScan.at < ONE_LOOK) return;
      lastScan = { code, at };
    }
    if (isShown.current) dispatch(epsActions.setQrToken(code));
  });
  useEffect(() => {
    isShown.current = true;
    const stop = receiveScans((code) => {
      runInBackground(take.current(code, performance.now()), 'Код приложения не принят');
    });
    return () => {
      isShown.current = false;
      stop();
    };
  }, [take]);
  /** By hand, or by a scanner as slow as one. */
  const submit = (event: FormEvent) => {
    event.preventDefault();
    runInBackground(take.current(typed), 'Код приложения не принят');
  };
  return (
    <Flex direction="column" align="center" css={{ gap: 24, w: '100%' }}>
      <QrBlock />
      <Text variant="lightboxText" css={{ textAlign: 'center' }}>
        {uikitTxt('eps-qr.scan-qr-code-from-app')} {paymentTypesName(selectedEps)}
      </Text>
      <form onSubmit={submit} className={styles.code}>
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
      <Button view="primary-danger" size="medium" fullWidth testId="eps-cancel" onClick={onClose}>
        {uikitTxt('eps-qr.cancel-button')}
      </Button>
    </Flex>
  );
}
