import { useState } from 'react';
import { type Kopecks, kopecks, toKopecks, toUnits } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { finishByEnter } from '#shared/page/finish-by-enter.ts';
import { Flex, Notification, NumberInput, Text } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import styles from './CashModal.module.css';
import { CashField, CashModal } from './CashModal.tsx';

/** Amounts are in currency units. */
export type ShiftDrawerCashRequest = {
  kind: 'open' | 'close';
  /** What the field begins with: the deposit, or the payout. */
  cash: number;
  /** In the drawer now. */
  amount: number;
  cashProceeds: string;
  amountFormatted: string;
  /** What has gone with the shift already, and what else will. */
  warnings: readonly string[];
};

type Props = {
  dialog: ShiftDrawerCashRequest;
  onSubmit: (amount: number) => void;
  onClose: () => void;
};

const TEXTS = {
  open: {
    title: 'shift-drawer-cash.open-shift-title',
    submit: 'shift-drawer-cash.open-shift-button',
    total: 'shift-drawer-cash.amount-in-cash-register',
    message: 'shift-drawer-cash.specify-amount-for-deposit',
  },
  close: {
    title: 'shift-drawer-cash.closing-shift-title',
    submit: 'shift-drawer-cash.close-shift-button',
    total: 'shift-drawer-cash.cash-proceeds-for-shift',
    message: 'shift-drawer-cash.message',
  },
} as const;

/** The cash that comes with the opening of a shift, or goes with its close. */
export function ShiftDrawerCashDialog({ dialog, onSubmit, onClose }: Props) {
  const isClosing = dialog.kind === 'close';
  const texts = TEXTS[isClosing ? 'close' : 'open'];
  // Whole kopecks inside: drawer less payout would otherwise show 0.30000000000000004.
  const drawer = toKopecks(dialog.amount);
  const most = Math.max(drawer, 0);
  const isEditable = !isClosing || drawer > 0;
  const [cash, setCash] = useState<number>(() => toKopecks(dialog.cash));
  /** The cashier has named what lies there: what is missing in the drawer then looks like money that he takes. */
  const [isCounted, setCounted] = useState(false);

  const submit = () => onSubmit(toUnits(cash as Kopecks));

  const price = { emptyZero: true, placeholder: '0', inputSize: 'large', disabled: !isEditable } as const;
  return (
    <CashModal
      id="shiftDrawerCash"
      title={shiftTxt(texts.title)}
      submitText={shiftTxt(texts.submit)}
      submitTitle="Enter"
      submitLogId="ShiftDrawerCashUI/OK"
      autoFocusable={isEditable}
      onSubmit={submit}
      onClose={onClose}
      onKeyDown={finishByEnter(submit)}
    >
      <Text variant="header3" className={styles.line} dataTestId="total-pay">
        {`${shiftTxt(texts.total)} ${isClosing ? dialog.cashProceeds : dialog.amountFormatted}`}
      </Text>
      <Text className={styles.line} dataTestId="shift-message">
        {shiftTxt(texts.message)}
      </Text>
      {dialog.warnings.map((warning) => (
        <Notification key={warning} type="warning">
          {warning}
        </Notification>
      ))}
      {isClosing ? (
        <Flex gap={16}>
          <CashField dataTestId="cash-out-field" label={shiftTxt('shift-drawer-cash.amount-to-pay')}>
            <NumberInput.Price
              {...price}
              autoFocus={isEditable}
              dataTestId="cash-out-input"
              max={most}
              // Nothing is said of a sum that can't be taken.
              whileRefused={0}
              value={cash}
              onChange={(payout) => {
                setCounted(false);
                setCash(payout);
              }}
            />
          </CashField>
          <CashField dataTestId="remainder-field" label={shiftTxt('shift-drawer-cash.remainder-in-cash-register')}>
            <NumberInput.Price
              {...price}
              dataTestId="remainder-input"
              max={most}
              whileRefused={drawer}
              value={drawer - cash}
              onChange={(remainder) => {
                setCounted(true);
                setCash(drawer - remainder);
              }}
            />
          </CashField>
        </Flex>
      ) : (
        <CashField dataTestId="introduction-field" label={shiftTxt('shift-drawer-cash.amount-to-deposit')}>
          <NumberInput.Price {...price} autoFocus dataTestId="introduction-input" value={cash} onChange={setCash} />
        </CashField>
      )}
      {/* Who types what lies there already would count it twice. */}
      {!isClosing && cash > 0 && drawer > 0 && (
        <Notification type="info" dataTestId="deposit-notice">
          {shiftTxt('shift-drawer-cash.will-hold', { sum: priceInText(kopecks(drawer + cash)) })}
        </Notification>
      )}
      {isClosing && cash > 0 && (
        <Notification type={isCounted ? 'warning' : 'info'} dataTestId="payout-notice">
          {shiftTxt(isCounted ? 'shift-drawer-cash.counted-less' : 'shift-drawer-cash.will-be-paid', {
            sum: priceInText(cash),
          })}
        </Notification>
      )}
    </CashModal>
  );
}
