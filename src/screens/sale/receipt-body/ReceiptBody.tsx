/*
 * Shows the warnings about a receipt above its positions, or a tip while there are none. The
 * positions come from the parent, whereas the selected row lives in stores outside React, so this
 * component reports the number of rows to them and resets them when it goes. The arrow keys and
 * the selection rely on that number being current.
 */
import { useEffect, useLayoutEffect } from 'react';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { Button, Text } from '#ui-kit/index.ts';
import { ErrorHeader } from '#ui-kit/legacy/components/ErrorHeader.tsx';
import { demandTxt } from '../texts/demand-txt.ts';
import type { ReceiptRow } from './Position.tsx';
import { Positions } from './Positions.tsx';
import styles from './ReceiptBody.module.css';
import { setPositionsSize, unmount } from './selection.ts';
import { useEmergencyModeWarning } from './use-emergency-mode-warning.ts';

type Props = {
  /** In the receipt's order. */
  positions: readonly ReceiptRow[];
  severalTaxSystems: boolean;
  discountIsCorrected: boolean;
  isFfdV120: boolean;
  /** Gets the place of the chosen position on the receipt, from 0. */
  onClick: (index: number) => void;
  loadImage: LoadImage;
  isCountryKz: boolean;
  isKaspiConnected: boolean;
  isNoFiscalPrepayment: boolean;
};

const Warning = ({ text }: { text: string }) => (
  <div id="receipt-warning" role="status" className={styles.warning} data-test="receipt-warning">
    {text}
  </div>
);

/**
 * Gives the key of a text, not the text itself, or undefined when there is nothing to warn about.
 * The terminal matters in Kazakhstan only: elsewhere the answer is the same with and without it.
 */
export function getPrepaymentWarning({
  isCountryKz,
  isKaspiConnected,
  isNoFiscalPrepayment,
}: Pick<Props, 'isCountryKz' | 'isKaspiConnected' | 'isNoFiscalPrepayment'>) {
  if (!isNoFiscalPrepayment) return undefined;
  if (!isCountryKz) return 'receipt-body.prepayment-receipt-not-printed';
  return isKaspiConnected ? 'prepayment-will-not-be-sent-Kaspi-terminal' : 'prepayment-receipt-not-printing';
}

/** What is on the receipt, and what is to be known about it. */
export function ReceiptBody(props: Props) {
  const { positions, severalTaxSystems, discountIsCorrected, isFfdV120, onClick, loadImage } = props;
  const emergencyMode = useEmergencyModeWarning();
  const prepaymentWarning = getPrepaymentWarning(props);

  // Layout effects run before the ordinary effects of Positions, so the selection is fitted to the
  // new length before the list moves it to the changed row. With the third of three rows selected
  // (index 2), removing one leaves index 1; an empty receipt clears the selection.
  useLayoutEffect(() => {
    setPositionsSize(positions.length);
  }, [positions.length]);
  // The stores outlive the component. Without this reset the next receipt body would start with
  // the old size and selection. The empty dependency list keeps the cleanup from running on a mere
  // change of props.
  useEffect(() => () => unmount(), []);

  return (
    <div className={styles.body}>
      {severalTaxSystems && <Warning text={demandTxt('receipt-body.different-tax-systems-warning')} />}
      {discountIsCorrected && <Warning text={demandTxt('receipt-body.discount-corrected-warning')} />}
      {prepaymentWarning && <ErrorHeader text={demandTxt(prepaymentWarning)} />}
      {emergencyMode.isVisible && (
        <ErrorHeader
          testId="emergency-mode-warning"
          style={{ marginBottom: 0 }}
          text={demandTxt('receipt-body.marking-codes-check-disabled-warning')}
          actionButton={
            <Button view="transparent-light" onClick={emergencyMode.handleDisableEmergencyMode}>
              {demandTxt('receipt-body.turn-on-button')}
            </Button>
          }
        />
      )}
      {positions.length === 0 ? (
        <div className={styles.tip}>
          <Text variant="header3">{demandTxt('receipt-body.payment-tip-click-items')}</Text>
          <Text variant="body-s">{demandTxt('receipt-body.add-to-receipt-tip')}</Text>
        </div>
      ) : (
        <Positions positions={positions} isFfdV120={isFfdV120} onClick={onClick} loadImage={loadImage} />
      )}
    </div>
  );
}
