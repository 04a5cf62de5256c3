import { useUnit } from 'effector-react';
import { type ComponentType, type Ref, useEffect, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { isForWindow, processTabKey, stepFocus } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { useQuestionShown } from '#shared/page/meant-presses.ts';
import { useAppDispatch } from '#shared/page/store/AppStoreProvider.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, IconButton, Notification, Text } from '#ui-kit/index.ts';
import { validateCash } from '#ui-kit/number-input/validators.ts';
import { GiftCardDebtInfo, GiftCardNotification, giftCardSlice } from '../giftcards/index.ts';
import { giftcardsTxt } from '../giftcards/texts.ts';
import type { PaymentOrder, PaymentProgress, PaymentScreen, PaymentStage } from '../model/contract.ts';
import {
  $cardTaken,
  $cashDue,
  $cashTaken,
  $giftCardSum,
  $isUnpaid,
  $order,
  $requiredSum,
  $screen,
  $shownStage,
  $stage,
  $wayToRepeat,
  closePayment,
  goToScreen,
  payCash,
  payWithEchequeFx,
  sumTypedInReturn,
} from '../model/payment.ts';
import { useCash, useEcheque, useRequiredSum } from '../steps/index.ts';
import { paymentTxt } from '../texts.ts';
import { BonusInfo } from './BonusInfo.tsx';
import { Cash, type CashRef } from './Cash.tsx';
import { ElectronicCheque } from './ElectronicCheque.tsx';
import styles from './PaymentContent.module.css';
import { describeWays } from './paid-ways.ts';
import { Sum } from './Sum.tsx';
import { Thanks } from './Thanks.tsx';
import { Unfinished } from './Unfinished.tsx';
import { type FindFieldBeside, PANEL_ID, useFieldBeside } from './use-field-beside.ts';
import { PAYMENT_WAYS } from './ways.tsx';

const ENTER: readonly string[] = [KeyboardKeys.Enter, KeyboardKeys.NumpadEnter];

/**
 * In milliseconds: whoever has waited longer would see a payment that ends by itself. Before the first one of a shift the
 * fiscal register opens its own, which takes seconds.
 */
const LONGEST_WAIT = 10_000;

type PaymentWindow = ComponentType<{ isDemand: boolean; requiredSum: number; onClose: () => void }>;

/** What was typed while the payment opened. */
export type EarlyEntry = {
  text: string;
  /** How far Tab has led on from it; below zero with Shift. */
  steps: number;
  /** When Enter was pressed after it, by the page's own clock; absent where that no longer counts. */
  enteredAt?: number;
  /** Another key than Enter has opened the payment: Enter alone pays the exact sum. */
  isAsked: boolean;
  /** The receipt has changed since: its sum must be read first. */
  isOutdated?: boolean;
};

export type PaymentContentProps = {
  /** The windows of the other ways, which belong to the sale screen. */
  windows: Readonly<Record<Exclude<PaymentScreen, 'MAIN'>, PaymentWindow>>;
  /** The buyer's points may pay a part: the sum is named anew then. */
  onBonus?: () => void;
  /** Opens the payment of what is left on the receipt after this one. */
  onPayRest?: () => void;
  early?: EarlyEntry;
};

const focusPanel = () => document.getElementById(PANEL_ID)?.focus();

/** One step back; a running payment ends only where it can be left safely. */
function goBack() {
  const stage = $stage.getState();
  if (stage.kind === 'running') stage.progress?.cancel?.();
  else closePayment();
}

/** What Enter alone does: the customer's cash, or a return that goes back as it came. */
function payPlainly() {
  const back = $order.getState()?.back;
  if (back) void payWithEchequeFx(back.parts);
  else payCash();
}

/** How the current receipt is paid, from the sum to the change. To be shown until the payment is closed. */
export function PaymentContent(props: PaymentContentProps) {
  const [stage, order] = useUnit([$shownStage, $order]);
  const openedWith = useRef(stage).current;
  const findFieldBeside = useFieldBeside();
  // Whoever has opened the payment by another key means to pay; and Ctrl+Enter belongs to the next customer's goods.
  const isAwaited = stage === openedWith && !props.early?.isOutdated && !(stage.kind === 'choosing' && stage.isOnGoods);
  const heardAtOnce = stage.kind === 'thanks' ? 'Ctrl+Enter' : isAwaited ? 'Enter' : undefined;
  useQuestionShown({ step: stage, heardAtOnce, isOnPage: true });
  useDocumentKeyDown((event) => {
    if (event.defaultPrevented || isForWindow(event)) return;
    // Whoever leaves the search by it doesn't call the customer's card off.
    if (event.code === KeyboardKeys.Escape && stage.kind === 'running' && findFieldBeside()) focusPanel();
    else if (event.code === KeyboardKeys.Escape) goBack();
    else if (stage.kind !== 'choosing') return;
    else if (event.code === KeyboardKeys.Tab) processTabKey(event, PANEL_ID);
    // Without a focus the key has nobody else to go to.
    else if (ENTER.includes(event.code) && event.target === document.body && !stage.isRefused) payPlainly();
  });

  return (
    <section id={PANEL_ID} tabIndex={-1} className={styles.panel} aria-label={paymentTxt('payment.title-demand')}>
      {stage.kind === 'thanks' && <Thanks {...stage} onPayRest={props.onPayRest} findFieldBeside={findFieldBeside} />}
      {stage.kind !== 'thanks' && order && (
        <Ways order={order} stage={stage} findFieldBeside={findFieldBeside} {...props} />
      )}
      {/* One that an earlier run of the program has left. */}
      {stage.kind === 'running' && !order && <Progress {...stage.progress} isWhole />}
      {stage.kind === 'unfinished' && <Unfinished {...stage} />}
    </section>
  );
}

type ProgressProps = Partial<PaymentProgress> & {
  /** No cash is counted meanwhile: nothing of it stays on the screen. */
  isWhole: boolean;
  sum?: number;
};

/** What to do now, in place of the other ways. Appears only when it takes a while. */
function Progress({
  text = paymentTxt('payment.running'),
  cancel,
  cancelText = paymentTxt('payment.cancel'),
  isWhole,
  sum,
}: ProgressProps) {
  // What to do now is the headline.
  const [headline, ...rest] = text.split(/(?<=[.!?]) /);
  return (
    <div className={styles.progress} role="status" data-test="payment-progress" data-whole={isWhole || undefined}>
      <Text variant="header1">{headline}</Text>
      {rest.length > 0 && <Text variant="body-l">{rest.join(' ')}</Text>}
      {isWhole && sum !== undefined && <Sum value={sum} />}
      {cancel && (
        <Button view="secondary" size="medium" testId="payment-cancel" onClick={cancel}>
          {cancelText}
        </Button>
      )}
    </div>
  );
}

type GoodsRefusedProps = { ref: Ref<HTMLButtonElement>; title: string; advice?: string; onLeave: () => void };

/** Takes the place of the cash: there the cashier looks for the change. */
function GoodsRefused({ ref, title, advice, onLeave }: GoodsRefusedProps) {
  return (
    <div className={styles.cash}>
      <div role="alert" className={styles.refused} data-test="payment-advice">
        <Text variant="header2" color="var(--color-danger-text)">
          {title}
        </Text>
        <Text variant="body-l" color="var(--color-danger-text)">
          {advice}
        </Text>
      </div>
      <Button ref={ref} size="big" fullWidth testId="payment-to-receipt" tabIndex={90} onClick={onLeave}>
        {paymentTxt('payment.to-receipt')}
        <kbd>Enter</kbd>
      </Button>
    </div>
  );
}

/** What the gift card pays, and the way back from it. */
function AppliedGiftCard(props: { amount: number; isFixed: boolean; onCleared: () => void }) {
  const dispatch = useAppDispatch();
  const clear = () => {
    dispatch(giftCardSlice.actions.clearGiftCard());
    props.onCleared();
  };
  return (
    <div className={styles.giftCard} inert={props.isFixed}>
      <GiftCardNotification amount={props.amount} />
      <IconButton
        icon={Icons.Close}
        className={styles.clearGiftCard}
        aria-label={giftcardsTxt('gift-card-modal.clear')}
        dataTestId="giftcard-clear"
        tabIndex={81}
        onClick={clear}
      />
    </div>
  );
}

/** The one that may have paid already stands above the others. */
function waysOf(order: PaymentOrder, toRepeat: string | null) {
  const offered = PAYMENT_WAYS.filter((way) => way.isOffered(order));
  return [...offered.filter(({ id }) => id === toRepeat), ...offered.filter(({ id }) => id !== toRepeat)];
}

type WaysProps = PaymentContentProps & {
  order: PaymentOrder;
  stage: PaymentStage;
  findFieldBeside: FindFieldBeside;
};

function Ways({ order, stage, findFieldBeside, windows, onBonus, early }: WaysProps) {
  const { isDemand, counterParty, discount = 0, prepaidSum = 0 } = order;
  const [sum, giftCardSum, screen] = useUnit([$requiredSum, $giftCardSum, $screen]);
  const [cashTaken, cashDue, isUnpaid] = useUnit([$cashTaken, $cashDue, $isUnpaid]);
  const [cardTaken, wayToRepeat] = useUnit([$cardTaken, $wayToRepeat]);
  const Window = screen === 'MAIN' ? undefined : windows[screen];
  const cash = useCash({ isNonFiscalAllowed: order.isNonFiscalAllowed, sum: cashDue });
  const electronicCheque = useEcheque({
    echequeEnabled: order.isFiscal,
    isPaperOptional: order.isPaperOptional,
    counterParty,
  });
  const { requiredSumTitle } = useRequiredSum({
    requiredSum: order.sum,
    giftCardSum: giftCardSum ?? undefined,
    defaultTitle: paymentTxt(isDemand ? 'payment.title-demand' : 'payment.title-return'),
  });
  const cashSection = useRef<CashRef>(null);
  const toReceipt = useRef<HTMLButtonElement>(null);

  const isChoosing = stage.kind === 'choosing';
  const isRefused = isChoosing && stage.isRefused;
  const isOnGoods = isChoosing && stage.isOnGoods;
  const focusCash = () => cashSection.current?.focus();
  // Whoever is told that nothing was paid presses Enter to go on: that takes no money in another way.
  const focusNext = () => (isOnGoods ? toReceipt.current?.focus() : isRefused ? focusPanel() : focusCash());

  // biome-ignore lint/correctness/useExhaustiveDependencies: also after an attempt that came to nothing
  useEffect(() => {
    const isPlaced = document.activeElement?.matches(`#${PANEL_ID} *`);
    // Whoever looks for the next product meanwhile types no cash.
    if (isChoosing && !Window && !findFieldBeside() && !(stage.isLate && isPlaced)) focusNext();
  }, [stage, Window]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, where the exact sum is selected
  useEffect(() => {
    if (!early || !isChoosing || isRefused) return;
    const { text, steps, enteredAt = Number.NEGATIVE_INFINITY } = early;
    // Another payment begins without it.
    Object.assign(early, { text: '', steps: 0, enteredAt: undefined });
    const isFinished = performance.now() - enteredAt < LONGEST_WAIT;
    const isSum = /^[\d.,]+$/.test(text);
    if (isSum && !isDemand) return sumTypedInReturn();
    if (isSum) document.execCommand('insertText', false, text);
    const isMeant = isFinished && (isSum ? validateCash(text) === null : !text) && !stage.advice;
    if (steps === 0) return void (isMeant && payPlainly());
    // Once the typed sum is drawn, which has a button of its own.
    queueMicrotask(() => {
      for (let left = Math.abs(steps); left > 0; left--) stepFocus(PANEL_ID, steps < 0);
      if (isMeant) (document.activeElement as HTMLElement).click();
    });
  }, []);
  useLostFocus(() => {
    if (isChoosing) focusNext();
  });
  useDocumentKeyDown((event) => {
    const { key, target } = event;
    if (!isChoosing || !/^[\d,.]$/.test(key) || isForWindow(event)) return;
    if ((target as Element).matches(':read-write')) return;
    if (isDemand) focusCash();
    else sumTypedInReturn();
  });

  return (
    <>
      <header className={styles.header}>
        <IconButton icon={Icons.ArrowLeft} title="Escape" dataTestId="payment-back" onClick={goBack} />
        <Text variant="header3">{requiredSumTitle}</Text>
      </header>
      {isChoosing && ((!isOnGoods && isRefused) || cashTaken > 0 || cardTaken > 0) && (
        <div className={styles.advice}>
          {cashTaken > 0 && (
            <Notification type="warning" dataTestId="payment-cash-taken">
              {paymentTxt('payment.cash-taken', { sum: priceInText(cashTaken) })}
            </Notification>
          )}
          {isDemand && cardTaken > 0 && (
            <Notification type="warning" dataTestId="payment-card-taken">
              {paymentTxt(wayToRepeat ? 'payment.card-taken' : 'payment.card-taken-less', {
                sum: priceInText(cardTaken),
                way: paymentTxt(wayToRepeat === 'card' ? 'non-cash.non-cash-payment-button' : 'mixed.mixed-button'),
              })}
            </Notification>
          )}
          {isRefused && !isOnGoods && (
            <Text variant="body-s" className={styles.hint} dataTestId="payment-next-try">
              {paymentTxt(isDemand ? 'payment.next-try' : 'payment.next-try-return')}
            </Text>
          )}
        </div>
      )}
      <div className={styles.ways} inert={!isChoosing || isOnGoods}>
        {waysOf(order, wayToRepeat).map(({ id, isDisabled, obstacle, Section }) => {
          const why = sum === 0 ? undefined : obstacle?.(order, giftCardSum !== null);
          return (
            <Section
              key={id}
              order={order}
              disabled={sum === 0 || why !== undefined || Boolean(isDisabled?.(order))}
              obstacle={why}
              isToRepeat={id === wayToRepeat}
              onDone={focusCash}
            />
          );
        })}
        <ElectronicCheque {...electronicCheque} onDone={focusCash} />
        <BonusInfo bonus={order.bonus ?? {}} visible={order.bonus !== undefined} onClick={() => onBonus?.()} />
      </div>
      <div className={styles.till} data-return={!isDemand || undefined}>
        {giftCardSum !== null && <AppliedGiftCard amount={giftCardSum} isFixed={!isChoosing} onCleared={focusCash} />}
        <div className={styles.due}>
          <div className={styles.reckoned}>
            {giftCardSum === null ? (
              <Text variant="body-s">{paymentTxt(isDemand ? 'payment.to-pay' : 'payment.to-return')}</Text>
            ) : (
              <GiftCardDebtInfo requiredSum={order.sum} giftCardAmount={giftCardSum} />
            )}
            {(discount > 0 || prepaidSum > 0) && (
              <Text variant="body-s" dataTestId="payment-reckoned">
                {[order.sum + discount + prepaidSum, discount, prepaidSum].filter(Boolean).map(priceInText).join(' − ')}
              </Text>
            )}
          </div>
          <Sum value={sum} dataTestId="payment-due" />
        </div>
        {isOnGoods ? (
          <GoodsRefused
            ref={toReceipt}
            title={paymentTxt(isDemand ? 'payment.goods-refused' : 'payment.goods-refused-return')}
            advice={stage.advice}
            onLeave={() => {
              closePayment();
              order.showGoods?.();
            }}
          />
        ) : (
          <Cash
            ref={cashSection}
            {...cash}
            sum={Math.max(cashDue, 0)}
            taken={cashTaken}
            isDemand={isDemand}
            back={
              order.back && {
                ways: describeWays(order.back.ways),
                cash: order.back.parts.cash,
                isRecorded: order.back.isRecorded,
                isToApp: order.back.parts.eps !== undefined,
                onReturn: payPlainly,
              }
            }
            disabled={!isChoosing}
            isOtherWay={isRefused}
            isUnpaid={isUnpaid}
            advice={isChoosing ? stage.advice : undefined}
            isSecond={wayToRepeat !== null}
          />
        )}
      </div>
      {stage.kind === 'running' && <Progress {...stage.progress} isWhole={!stage.isInCash} sum={sum} />}
      {Window && <Window isDemand={isDemand} requiredSum={sum} onClose={() => goToScreen('MAIN')} />}
    </>
  );
}
