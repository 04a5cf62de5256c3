import { actionLogProps } from '#shared/page/action-log.ts';
import { Button } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import { Notice } from './Notice.tsx';

type Props = {
  count: number;
  /** Formatted. */
  amount: string;
  disabled: boolean;
  onShow: () => void;
};

/** The choice goes by the plain number, not by its last digit. */
function countText(count: number, amount: string): string {
  const values = { count, amountFormatted: amount };
  if (count >= 5) return shiftTxt('shift.deferred-checks-count-amount-plural-5-or-more', values);
  if (count >= 2) return shiftTxt('shift.deferred-checks-count-2-4', values);
  return `${shiftTxt('shift.one-deferred-check-amount')} ${amount}`;
}

/** How many there are, and that they go with the shift. */
export const deferredReceiptsTexts = (count: number, amount: string) => [
  countText(count, amount),
  shiftTxt(
    count > 1
      ? 'shift-ui.deferred-checks-will-be-deleted-on-shift-close'
      : 'shift-ui.it-will-be-deleted-when-shift-closes',
  ),
];

export const DeferredReceiptsNotice = ({ count, amount, disabled, onShow }: Props) => (
  <Notice testId="shift-deferred-receipts" messages={deferredReceiptsTexts(count, amount)}>
    <Button
      view="outlined-notice"
      alwaysShowFocusRing
      testId="button"
      disabled={disabled}
      {...actionLogProps('ShiftUI/ShowReceipts')}
      onClick={() => onShow()}
    >
      {shiftTxt('shift.show-receipts-button')}
    </Button>
  </Notice>
);
