import { type ComponentType, useEffect } from 'react';
import { flushSync } from 'react-dom';
import { withFeatureFlag } from '#maintenance/flags/page/feature-flagged.tsx';
import { Settings } from '#shared/page/settings/settings.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { GiftCardModal, giftCardSelectors, useGiftCard } from '../giftcards/index.ts';
import type { PaymentOrder } from '../model/contract.ts';
import { appObstacle } from '../model/eps.ts';
import { goToScreen, payDebt, payNoncash, payWithEchequeFx } from '../model/payment.ts';
import type { NoncashWay } from '../model/sale-payment.ts';
import { useMixed, useQR } from '../steps/index.ts';
import { isQrDisabled } from '../steps/use-qr.ts';
import { vendorOf } from '../terminals/page/vendors.ts';
import { paymentTxt } from '../texts.ts';
import { Debt } from './Debt.tsx';
import { GiftCard } from './GiftCard.tsx';
import { Mixed } from './Mixed.tsx';
import { NonCash } from './NonCash.tsx';
import { QRButton } from './QRButton.tsx';

/** `disabled`: nothing is left to pay, or this way can't pay this order. */
type SectionProps = {
  order: PaymentOrder;
  disabled: boolean;
  /** Tells it in a line. */
  obstacle?: string;
  /** The customer may have paid so already: the others come after it. */
  isToRepeat: boolean;
  /** Its window is closed: the next key belongs to the payment. */
  onDone: () => void;
};

/** One way of paying beside the cash on the table. */
export interface PaymentWay {
  readonly id: string;
  isOffered(order: PaymentOrder): boolean;
  /** This order can't be paid in this way; absent where every order can. */
  isDisabled?(order: PaymentOrder): boolean;
  /** The same, in words for the cashier. */
  obstacle?(order: PaymentOrder, hasGiftCard: boolean): string | undefined;
  readonly Section: ComponentType<SectionProps>;
}

function CardSection({ order, disabled, isToRepeat }: SectionProps) {
  const { hasTerminal, hasAdditionalPayment, isDemand, prepaidSum = 0, back } = order;
  const showsCodes = vendorOf(useAppSelector(localSettingsSlice.selectors.pinpadFilename))?.showsCodes === true;
  // There the kind of card comes first, and leads to the terminal that is connected.
  const isKindAsked = Settings.get.rules.hasFiscalModule && isDemand;
  // Of a return that is more than the card has paid: the connected terminal may refuse the card's part.
  const isPartly = disabled && back && back.parts.cash > 0 && !back.isRecorded && !back.parts.eps;
  const partly = isPartly ? back.parts : undefined;
  const pay = (way: NoncashWay) => void (isKindAsked ? goToScreen('CARD') : payNoncash(way));
  return (
    <NonCash
      isNonCashMethodEnabled={disabled}
      isMaybeCharged={isToRepeat}
      takesKaspiQr={showsCodes && isDemand}
      showKaspiPrepaymentWarning={showsCodes && prepaidSum > 0}
      showAdditionalNonCashPayment={!hasTerminal || (hasAdditionalPayment && !isKindAsked)}
      onPayNonCash={hasTerminal ? () => pay('card') : undefined}
      cashBeside={partly?.cash}
      onPayAdditionalNonCash={() =>
        partly ? void payWithEchequeFx({ ...partly, way: 'recorded-card' }) : pay('recorded-card')
      }
    />
  );
}

/** By a code of the service, which the terminal knows nothing of. */
const qrFacts = ({ qr }: PaymentOrder) => ({
  ...qr!,
  isCountryUz: Settings.get.rules.paysByApplication,
  isSBP: false,
  isPrepaid: false,
});

/** What an application has paid goes back to it without a new code. */
const returnToApp = () => void payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });

function QrSection({ order, disabled, obstacle }: SectionProps) {
  const facts = qrFacts(order);
  const { onQrButtonClick } = useQR({ ...facts, onScreenChange: goToScreen, onPayQr: () => {} });
  const onClick = order.isDemand ? onQrButtonClick : returnToApp;
  return <QRButton isCountryUz={facts.isCountryUz} disabled={disabled} obstacle={obstacle} onQrButtonClick={onClick} />;
}

function MixedSection({ disabled, isToRepeat }: SectionProps) {
  return <Mixed disabled={disabled} isFirst={isToRepeat} {...useMixed()} />;
}

function GiftCardSection({ order, disabled, obstacle, onDone }: SectionProps) {
  const { isDemand, sum, prepaidSum = 0 } = order;
  const hasGiftCard = useAppSelector(giftCardSelectors.giftCard) !== null;
  const { open, onOpenGiftCardModal, onClose, isGiftCardPaymentTypeEnabled } = useGiftCard({
    isDemand,
    prepaidSum,
    isGiftCardEnabled: true,
    hasGiftCard,
  });
  const isReviewed = useAppSelector(giftCardSelectors.loadedGiftcard) !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each card that was scanned before the window
  useEffect(() => {
    if (isReviewed) onOpenGiftCardModal();
  }, [isReviewed]);
  const close = () => {
    flushSync(onClose);
    onDone();
  };
  return (
    <>
      <GiftCard
        disabled={disabled || !isGiftCardPaymentTypeEnabled}
        obstacle={obstacle}
        onGiftCardButtonClick={onOpenGiftCardModal}
      />
      {open && <GiftCardModal requiredSum={sum} onClose={close} />}
    </>
  );
}

const DebtSection = withFeatureFlag(
  ({ disabled, obstacle }: SectionProps) => (
    <Debt disabled={disabled} obstacle={obstacle} onPayDebt={() => void payDebt()} />
  ),
  { flag: 'saleDebt' },
);

const whenPrepaid = ({ prepaidSum }: PaymentOrder) => (prepaidSum ? paymentTxt('ways.not-prepaid') : undefined);
const withCard = (hasGiftCard: boolean) => (hasGiftCard ? paymentTxt('ways.not-with-card') : undefined);

/** In the order of the screen. */
export const PAYMENT_WAYS: readonly PaymentWay[] = [
  {
    id: 'card',
    isOffered: () => true,
    isDisabled: ({ sum, cardLimit = sum }) => sum > cardLimit,
    Section: CardSection,
  },
  { id: 'mixed', isOffered: () => true, isDisabled: ({ cardLimit }) => cardLimit === 0, Section: MixedSection },
  {
    id: 'gift-card',
    isOffered: ({ isDemand }) => isDemand,
    obstacle: (order, hasGiftCard) => whenPrepaid(order) ?? (hasGiftCard ? paymentTxt('ways.one-card') : undefined),
    Section: GiftCardSection,
  },
  {
    id: 'qr',
    // Where no receipt is made, nobody would take the money of an application.
    isOffered: ({ qr, isFiscal }) => (Settings.get.rules.paysByApplication ? isFiscal : qr !== undefined),
    obstacle(order, hasGiftCard) {
      if (Settings.get.rules.paysByApplication) {
        const reason = appObstacle(order, hasGiftCard);
        return reason && paymentTxt(`ways.not-${reason}`);
      }
      if (!isQrDisabled(qrFacts(order))) return undefined;
      return order.qr?.hasSeveralTaxSystems ? paymentTxt('ways.not-several-taxes') : paymentTxt('ways.not-prepaid');
    },
    Section: QrSection,
  },
  {
    id: 'debt',
    isOffered: ({ isDemand, counterParty, isDebtAllowed }) => isDemand && !!counterParty && !!isDebtAllowed,
    // A debt is printed when it is repaid: the prepayment would stand on no receipt.
    obstacle: (order, hasGiftCard) => whenPrepaid(order) ?? withCard(hasGiftCard),
    Section: DebtSection,
  },
];
