import { priceInText } from '#shared/format/price.ts';
import { actionLogProps } from '#shared/page/action-log.ts';
import { Button } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import { Notice } from './Notice.tsx';

type Receipts = {
  count: number;
  /** Formatted. */
  amount: string;
  /** What was given for them already, in kopecks. */
  cash?: number;
};

type Props = Receipts & {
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

const deletedText = (count: number) =>
  shiftTxt(
    count > 1
      ? 'shift-ui.deferred-checks-will-be-deleted-on-shift-close'
      : 'shift-ui.it-will-be-deleted-when-shift-closes',
  );

/** How many go with the shift, and the cash that lies in the drawer for these or for others. */
export const deferredReceiptsTexts = ({ count, amount, cash = 0 }: Receipts) => [
  ...(count > 0 ? [countText(count, amount), deletedText(count)] : []),
  ...(cash > 0 ? [shiftTxt('shift.deferred-cash', { sum: priceInText(cash) })] : []),
];

export const DeferredReceiptsNotice = ({ disabled, onShow, ...receipts }: Props) => (
  <Notice testId="shift-deferred-receipts" messages={deferredReceiptsTexts(receipts)}>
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
