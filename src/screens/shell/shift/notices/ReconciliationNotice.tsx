/*
 * Renders the shift notice about a missed comparison of terminal totals, with one button to try
 * again and one to put the message away. It keeps no state: the parent decides when both buttons
 * are disabled and what each press does.
 */
import { actionLogProps } from '#shared/page/action-log.ts';
import { Button } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import { Notice } from './Notice.tsx';

type Props = { disabled: boolean; onRetry: () => void; onDismiss: () => void };

/** The payment terminal did not compare its totals with the bank when the shift was closed. */
export function ReconciliationNotice({ disabled, onRetry, onDismiss }: Props) {
  // Both buttons share one test id and one action-log entry, so only their label, view and handler
  // tell them apart.
  const common = {
    alwaysShowFocusRing: true,
    testId: 'button',
    disabled,
    ...actionLogProps('ShiftUI/onCloseReconciliationMessage'),
  };
  return (
    <Notice
      testId="shift-reconciliation"
      messages={[
        shiftTxt('shift.reconciliation-not-performed-on-shift-close'),
        shiftTxt('shift.check-payment-terminal-connection'),
      ]}
    >
      <Button {...common} view="outlined-notice" onClick={() => onRetry()}>
        {shiftTxt('shift.reconciliation-button')}
      </Button>
      <Button {...common} view="transparent-light" onClick={() => onDismiss()}>
        {shiftTxt('shift.close-button')}
      </Button>
    </Notice>
  );
}
