/*
 * Tells that the repayment went through: the title names the paid sum, a large line under it the
 * change, and the only button starts a new sale. It keeps no state; the parent decides when it is
 * open and what closing does.
 */
import { debtPaymentTxt } from '#payments/debt/index.ts';
import { priceInText } from '#shared/format/price.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Modal, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

const SUCCESS_ICON_SIZE = 128;

type Props = {
  open: boolean;
  /** In kopecks, like the next. */
  paidAmount: number;
  /**
   * Left out or zero, as after a card or a mixed payment, it hides the line about change
   * altogether, so the cashier isn't told to give back 0,00.
   */
  changeAmount?: number;
  /**
   * Closing and starting a new sale are separate ways out, and the parent handles each.
   */
  onClose: () => void;
  onNewSale: () => void;
};

/** What was paid and what goes back, until the cashier serves the next customer. */
export function DebtPaymentSuccess({ open, paidAmount, changeAmount = 0, onClose, onNewSale }: Props) {
  // The paid part of the debt, without the change: 500 rubles given for 400 are titled with
  // 400,00.
  const title = `${debtPaymentTxt('paid-amount-label')} ${priceInText(paidAmount)}`;
  return (
    <Modal
      open={open}
      title={title}
      onClose={onClose}
      options={{
        autoFocusable: true,
        isSmallTop: true,
        actionButton: null,
        cancelButton: null,
        subheader: changeAmount > 0 && (
          <Text variant="header1" as="div" dataTestId="debt-payment-success-change">
            {debtPaymentTxt('change-amount-label')} {priceInText(changeAmount)}
          </Text>
        ),
        okButton: (
          <Button fullWidth size="medium" testId="debt-payment-new-sale" onClick={onNewSale}>
            {debtPaymentTxt('new-sale-button')}
          </Button>
        ),
      }}
    >
      <div className={styles.centred} data-test="debt-payment-success">
        <Icon
          data={Icons.SuccessSign128}
          size={SUCCESS_ICON_SIZE}
          testId="debt-payment-success-icon"
          aria-hidden="true"
        />
        <Text align="center" dataTestId="debt-payment-success-message">
          {debtPaymentTxt('success-message')}
        </Text>
      </div>
    </Modal>
  );
}
