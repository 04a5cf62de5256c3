import { type FormEvent, useEffect, useRef, useState } from 'react';
import { parseId } from '#shared/domain/entity-id.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { RadioButton, RadioGroup } from '../../legacy/components/RadioButton.tsx';
import { Lightbox } from '../../legacy/dialogs/index.ts';
import { IconButton } from '../../legacy/primitives/index.ts';
import { Notification } from '../../notification/index.ts';
import { SMSConfirmation, useSMSConfirmation } from '../sms-confirmation/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { BonusTextWithEdit } from './BonusTextWithEdit.tsx';
import styles from './BonusView.module.css';
import { BonusInfo, BonusText, CounterpartyInfo, Preloader, Total } from './parts.tsx';
import { BonusViewStore, SPEND_CONFIRMATION, type TransactionKind } from './store.ts';

/** What the receipt as it is by now says of points. */
export type ReceiptBonus = {
  /** Absent until the service has answered for these rows. */
  answered?: { transaction: TransactionKind; points: number };
  /** What the customer has on his account. */
  balance?: number;
  /** Both in kopecks. */
  price: number;
  subAmount: number;
};

export type BonusViewProps = {
  /** The same object until the receipt changes. */
  bonus: ReceiptBonus;
  initialTransaction: TransactionKind;
  /** The customer confirms by a code that his points are written off. */
  needVerification?: boolean;
  counterparty: { id: string; name: string; phone?: string | null };
  /** Resolves when the new receipt is in place; without a number as many points as possible are spent. */
  recalc: (transaction: TransactionKind, preferredBonusToSpend?: number) => Promise<unknown>;
  onSave: () => void;
  onClose: () => void;
};

/** Whether the purchase earns points or is paid with some. */
export function BonusView(props: BonusViewProps) {
  const { bonus, initialTransaction, needVerification = false, counterparty, recalc, onSave, onClose } = props;
  const sms = useSMSConfirmation();
  const [store] = useState(() => {
    const created = new BonusViewStore();
    created.setCurrentTransaction(initialTransaction);
    return created;
  });
  const state = useSelector(store, (all) => all);
  const { code, isSending } = useSelector(sms, (all) => all);
  const { currentTransaction, step, newBonusToSpend, maxBonusToSpend = 0, isEdited, error } = state;
  const isSpending = currentTransaction === 'SPEND';
  const isConfirming = step === SPEND_CONFIRMATION;

  /** The number in the editor, and the one that was asked for last. */
  const [typed, setTyped] = useState<number>();
  const [asked, setAsked] = useState<number>();
  const isCounting = state.isTransactionRecalc || state.isBonusToSpendRecalc;
  const isBusy = isCounting || (isSpending && isEdited && typed !== asked);
  const [isEnterWaiting, setEnterWaiting] = useState(false);

  async function onRecalc(transaction: TransactionKind, preferredBonusToSpend?: number) {
    try {
      await recalc(transaction, preferredBonusToSpend);
    } catch (failure) {
      store.setError(String(failure));
    }
  }

  const last = useRef(0);
  async function ask(transaction: TransactionKind, points?: number) {
    last.current += 1;
    const own = last.current;
    store.setError(undefined);
    if (points === undefined) store.setIsTransactionRecalc(true);
    else store.setIsBonusToSpendRecalc(true);
    await onRecalc(transaction, points);
    if (own !== last.current) return;
    store.setIsTransactionRecalc(false);
    store.setIsBonusToSpendRecalc(false);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: a product may be scanned meanwhile
  useEffect(() => {
    if (bonus.answered) store.setBonus(bonus.answered.transaction, bonus.answered.points);
    else void ask(currentTransaction, isSpending && isEdited ? newBonusToSpend : undefined);
  }, [bonus]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt knows what is spent, not what could be
  useEffect(() => {
    if (bonus.answered && isSpending) void ask('SPEND');
  }, []);

  function choose(transaction: TransactionKind) {
    store.setCurrentTransaction(transaction);
    store.setIsEdited(false);
    void ask(transaction);
  }

  async function goOn() {
    if (!isConfirming && !isSpending) return onSave();
    if (isConfirming) {
      if (!needVerification || (await sms.verifyCode())) onSave();
      return;
    }
    store.changeStep(SPEND_CONFIRMATION);
    if (needVerification) await sms.onSend({ counterpartyId: parseId(counterparty.id).uuid });
  }

  function goBack() {
    if (!isConfirming) return onClose();
    sms.setCode('');
    store.changeStep('CALCULATION');
  }

  const isImpossible = isSpending && (newBonusToSpend === 0 || error !== undefined);
  const isIncomplete = isConfirming && needVerification && (isSending || !code);
  const submit = (event?: FormEvent) => {
    event?.preventDefault();
    // Whoever types a number and presses Enter at once has said all.
    if (isBusy) setEnterWaiting(true);
    else if (!isImpossible && !isIncomplete) void goOn();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the recalculation is over
  useEffect(() => {
    if (isBusy || !isEnterWaiting) return;
    setEnterWaiting(false);
    submit();
  }, [isBusy, isEnterWaiting]);

  const option = (transaction: TransactionKind) => ({
    id: `bonus-${transaction.toLowerCase()}`,
    name: 'bonus-transaction',
    checked: currentTransaction === transaction,
    autoFocus: currentTransaction === transaction,
    onChange: () => choose(transaction),
  });
  return (
    <Lightbox
      id="bonus-view"
      data-test="bonus-view"
      title={state.title}
      actionButton={<IconButton icon="arrowLeft" title="Escape" onClick={goBack} />}
      onClose={goBack}
      textButton={state.textBtn}
      onConfirm={submit}
      confirmIsDisabled={isBusy || isImpossible || isIncomplete}
      confirmDataTest="bonus-submit"
    >
      <form
        noValidate
        className={styles.form}
        onSubmit={submit}
        onKeyDown={(event) => {
          // A key held down confirms nothing.
          if (event.repeat && event.key === 'Enter') event.preventDefault();
        }}
      >
        <div className={styles.buyer}>
          <CounterpartyInfo counterparty={counterparty} />
          {bonus.balance !== undefined && (
            <BonusInfo countBonus={bonus.balance} label={uikitTxt('bonus-view.balance')} />
          )}
        </div>
        {error && <Notification type="warning">{error}</Notification>}
        {isConfirming ? (
          <div className={styles.spent}>
            <BonusText transaction="SPEND" bonuses={newBonusToSpend} />
          </div>
        ) : (
          <RadioGroup>
            <div className={styles.choice}>
              <span className={styles.option}>
                <RadioButton {...option('EARN')} label={uikitTxt('bonus-view.earn-option')} />
              </span>
              <span className={styles.points}>
                {!isSpending && <BonusText transaction="EARN" bonuses={state.bonusToEarn} />}
              </span>
              <span className={styles.option}>
                <RadioButton {...option('SPEND')} label={uikitTxt('bonus-view.spend-option')} />
              </span>
              <span className={styles.points}>
                {isSpending && !state.isTransactionRecalc && (
                  <BonusTextWithEdit
                    transaction="SPEND"
                    maxBonuses={maxBonusToSpend}
                    bonuses={newBonusToSpend}
                    isEdited={isEdited}
                    canEdit={maxBonusToSpend > 0}
                    handleEdit={() => store.setIsEdited(true)}
                    onChange={setTyped}
                    onRecalc={(points) => {
                      setTyped(points);
                      setAsked(points);
                      void ask('SPEND', points);
                    }}
                  />
                )}
              </span>
            </div>
          </RadioGroup>
        )}
        <Total transaction={currentTransaction} price={bonus.price} subAmount={bonus.subAmount} />
        {isConfirming && needVerification && <SMSConfirmation />}
        {isCounting && <Preloader />}
        <input type="submit" hidden />
      </form>
    </Lightbox>
  );
}
