import { type FormEvent, useEffect, useRef, useState } from 'react';
import { parseId } from '#shared/domain/entity-id.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useSMSConfirmation } from '../sms-confirmation/index.ts';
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

/** From the choice of the points to their confirmation. */
export function useBonusView(props: BonusViewProps) {
  const { bonus, initialTransaction, needVerification = false, counterparty, recalc, onSave, onClose } = props;
  const sms = useSMSConfirmation();
  const [store] = useState(() => {
    const created = new BonusViewStore();
    created.setCurrentTransaction(initialTransaction);
    return created;
  });
  const state = useSelector(store, (all) => all);
  const { code, isSending } = useSelector(sms, (all) => all);
  const { currentTransaction, step, newBonusToSpend, isEdited, error } = state;
  const isSpending = currentTransaction === 'SPEND';
  const isConfirming = step === SPEND_CONFIRMATION;

  /** The number in the editor, and the one that was asked for last. */
  const [typed, setTyped] = useState<number>();
  const [asked, setAsked] = useState<number>();
  /** Digits that came before the editor: it opens with them. */
  const [early, setEarly] = useState('');
  const earlyField = useRef<HTMLInputElement>(null);
  const isCounting = state.isTransactionRecalc || state.isBonusToSpendRecalc;
  const isBusy = isCounting || early !== '' || (isSpending && isEdited && typed !== asked);
  const [isEnterWaiting, setEnterWaiting] = useState(false);

  async function onRecalc(transaction: TransactionKind, preferredBonusToSpend?: number) {
    try {
      await recalc(transaction, preferredBonusToSpend);
    } catch (failure) {
      store.setError(String(failure));
    }
  }

  const last = useRef(0);
  /** Answers whether nothing else was asked for meanwhile. */
  async function ask(transaction: TransactionKind, points?: number): Promise<boolean> {
    last.current += 1;
    const own = last.current;
    store.setError(undefined);
    if (points === undefined) store.setIsTransactionRecalc(true);
    else store.setIsBonusToSpendRecalc(true);
    // Whoever owes points has none to spend: nobody needs to be asked.
    if (transaction === 'SPEND' && (bonus.balance ?? 0) < 0) store.setBonus('SPEND', 0);
    else await onRecalc(transaction, points);
    if (own !== last.current) return false;
    store.setIsTransactionRecalc(false);
    store.setIsBonusToSpendRecalc(false);
    return true;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: a product may be scanned meanwhile
  useEffect(() => {
    if (bonus.answered) store.setBonus(bonus.answered.transaction, bonus.answered.points);
    else void ask(currentTransaction, isSpending && (isEdited || isConfirming) ? newBonusToSpend : undefined);
  }, [bonus]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt knows what is spent, not what could be
  useEffect(() => {
    const { answered } = bonus;
    if (!answered || !isSpending) return;
    void ask('SPEND').then((isNewest) => {
      if (!isNewest) return;
      // The editor asks for the number that it begins with.
      store.setBonus('SPEND', answered.points);
      store.setIsEdited(true);
    });
  }, []);

  const { maxBonusToSpend } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is known how many points there are
  useEffect(() => {
    if (!early || isCounting) return;
    if (maxBonusToSpend) store.setIsEdited(true);
    else if (maxBonusToSpend === 0 || error !== undefined) setEarly('');
  }, [early, isCounting, maxBonusToSpend, error]);
  useDocumentKeyDown(({ key, ctrlKey, altKey, metaKey }) => {
    const isChoosing = isSpending && !isEdited && !isConfirming;
    if (isChoosing && /^\d$/.test(key) && !ctrlKey && !altKey && !metaKey) earlyField.current?.focus();
  });

  function choose(transaction: TransactionKind) {
    store.setCurrentTransaction(transaction);
    store.setIsEdited(false);
    setEarly('');
    setEnterWaiting(false);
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
    setEnterWaiting(false);
    if (!isConfirming) return onClose();
    sms.setCode('');
    store.changeStep('CALCULATION');
  }

  const isImpossible = isSpending && (newBonusToSpend === 0 || error !== undefined);
  const isIncomplete = isConfirming && needVerification && (isSending || !code);
  const submit = (event?: FormEvent) => {
    event?.preventDefault();
    // Whoever types a number and presses Enter at once has said all.
    if (isBusy || earlyField.current?.value) setEnterWaiting(true);
    else if (!isImpossible && !isIncomplete) void goOn();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the recalculation is over
  useEffect(() => {
    if (isBusy || !isEnterWaiting) return;
    setEnterWaiting(false);
    submit();
  }, [isBusy, isEnterWaiting]);

  return {
    state,
    isConfirming,
    isCounting,
    isDisabled: isBusy || isImpossible || isIncomplete,
    choose,
    submit,
    goBack,
    startEditing: () => store.setIsEdited(true),
    type: setTyped,
    earlyField,
    early,
    typeEarly: (text: string) => setEarly(text.replace(/\D/g, '')),
    askFor(points: number) {
      setTyped(points);
      setAsked(points);
      void ask('SPEND', points);
    },
  };
}
