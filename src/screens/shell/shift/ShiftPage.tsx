import { format } from 'date-fns';
import { useEffect, useRef, useState } from 'react';
import { type Kopecks, toKopecks, toUnits } from '#shared/domain/money.ts';
import { cashProceeds, type ShiftFigures } from '#shared/domain/shift-figures.ts';
import { priceInText } from '#shared/format/price.ts';
import { actionLogProps } from '#shared/page/action-log.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { Button, Text } from '#ui-kit/index.ts';
import { MenuPage, MenuPageHeader } from '#ui-kit/widgets/frames/index.ts';
import { mainMenuTxt } from '../menu/texts.ts';
import { DrawerCashDialog, type DrawerCashRequest } from './dialogs/DrawerCashDialog.tsx';
import { ShiftDrawerCashDialog, type ShiftDrawerCashRequest } from './dialogs/ShiftDrawerCashDialog.tsx';
import { DeferredReceiptsNotice, deferredReceiptsTexts } from './notices/DeferredReceiptsNotice.tsx';
import { Notice } from './notices/Notice.tsx';
import { ReconciliationNotice } from './notices/ReconciliationNotice.tsx';
import styles from './ShiftPage.module.css';
import { ShiftStatistics } from './statistics/ShiftStatistics.tsx';
import { shiftTxt } from './texts.ts';
import { useShiftPage } from './use-shift-page.ts';

export type ShiftState =
  | { status: 'loading' }
  | { status: 'open'; number: number; openedAt: number }
  /** Without a time there has been no shift yet. `drawer`: the cash that it was closed with. */
  | { status: 'closed'; closedAt?: number; drawer?: Kopecks };

type Props = {
  state: ShiftState;
  figures: ShiftFigures;
  /** The cash that lies there now. */
  drawer: Kopecks;
  /** What came or went past this workstation while the shift ran. */
  cashOfOthers: Kopecks;
  /** Buyers can pay off what they owe here, else nothing is sold on credit. */
  takesDebts: boolean;
  /** Those that go with the shift. `cash`: what was given for these already, or for others. */
  deferredReceipts: { count: number; amount: Kopecks; cash: Kopecks };
  /** The terminal's totals of the last close still wait to be compared. */
  isReconciliationMissing: boolean;
  /** What is wrong with the open shift itself. */
  warning?: string;
  /** What the cashier has to know of the drawer before he closes the shift. */
  payoutNotice?: string;
  hasAlerts: boolean;
  /** Each reports its own failure. */
  onOpenShift: (deposit: Kopecks) => Promise<unknown>;
  /** `askPayout` opens the window for the cash that is taken, with the drawer of that moment; nothing when it is closed. */
  onCloseShift: (askPayout: (news?: string) => Promise<Kopecks | undefined>) => Promise<unknown>;
  /** False when nothing was moved: the cashier may try again. */
  onMoveCash: (kind: 'cash-in' | 'cash-out', sum: Kopecks, comment: string) => Promise<boolean>;
  /** Opens the form for goods, work or services that are paid out of the drawer. */
  onExpense: () => void;
  onReconcile: () => Promise<void>;
  onDismissReconciliation: () => void;
  onShowDeferredReceipts: () => void;
  onCloseShiftClick: (kind: string) => void;
  showMainMenu: () => void;
  onRunSync: (isFast: boolean) => void;
};

type OpenDialog =
  | { kind: 'drawer'; request: DrawerCashRequest; answer: () => void }
  | { kind: 'shift'; request: ShiftDrawerCashRequest; answer: (given?: { amount: number }) => void };

const moment = (time: number) => format(time, 'dd.MM.yyyy HH:mm');

function stateTexts(state: ShiftState): [title: string, details: string] {
  switch (state.status) {
    case 'loading':
      return ['', ''];
    case 'open':
      return [
        shiftTxt('shift.open', { number: state.number }),
        shiftTxt('shift.opened-at', { moment: moment(state.openedAt) }),
      ];
    case 'closed':
      return [
        shiftTxt('shift.closed'),
        state.closedAt === undefined
          ? shiftTxt('shift.never')
          : shiftTxt('shift.closed-at', { moment: moment(state.closedAt) }),
      ];
  }
}

export function ShiftPage(props: Props) {
  const { state, figures, drawer, deferredReceipts, isReconciliationMissing } = props;
  const latest = useLatest(props);
  const [dialog, setDialog] = useState<OpenDialog>();
  const [focusRequest, setFocusRequest] = useState(0);
  const isOpen = state.status === 'open';

  const isLeft = useRef(false);
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
    };
  }, []);

  /** Shows the dialog until it is answered or closed. */
  const ask = async <Answer,>(show: (answer: (given?: Answer) => void) => OpenDialog) => {
    // Nobody would answer it, and what waits for the end of the shift would wait for ever.
    if (isLeft.current) return undefined;
    return new Promise<Answer | undefined>((resolve) => setDialog(show(resolve))).finally(() => setDialog(undefined));
  };

  async function askForCash(kind: 'open' | 'close', news?: string): Promise<Kopecks | undefined> {
    const { figures, drawer, deferredReceipts, payoutNotice } = latest.current;
    const lostReceipts =
      deferredReceipts.count + deferredReceipts.cash > 0
        ? deferredReceiptsTexts({ ...deferredReceipts, amount: priceInText(deferredReceipts.amount) }).join('. ')
        : undefined;
    const request: ShiftDrawerCashRequest = {
      kind,
      cash: 0,
      amount: toUnits(drawer),
      cashProceeds: priceInText(cashProceeds(figures)),
      amountFormatted: priceInText(drawer),
      warnings: kind === 'close' ? [news, payoutNotice, lostReceipts].filter((text) => text !== undefined) : [],
    };
    const given = await ask<{ amount: number }>((answer) => ({ kind: 'shift', request, answer }));
    return given && toKopecks(given.amount);
  }

  const { pageRef, primaryButtonRef, disabled, runAction, activateShift } = useShiftPage({
    state,
    dialogOpen: dialog !== undefined,
    focusRequest,
    async onOpenShift() {
      const deposit = await askForCash('open');
      if (deposit !== undefined) await props.onOpenShift(deposit);
    },
    onCloseShift: () => props.onCloseShift((news) => askForCash('close', news)),
    onCloseShiftClick: props.onCloseShiftClick,
    onRunSync: props.onRunSync,
  });

  // A disabled button loses the focus, and with it the page its keys.
  useEffect(() => {
    if (!disabled) setFocusRequest((count) => count + 1);
  }, [disabled]);

  const moveCash = (kind: DrawerCashRequest['kind']) =>
    runAction(() => ask<never>((answer) => ({ kind: 'drawer', request: { kind, amount: 0, comment: '' }, answer })));

  const [title, details] = stateTexts(state);
  const isWorking = disabled && dialog === undefined;
  return (
    // It takes the focus from a press beside its buttons: a page that has lost it hears no key.
    <MenuPage ref={pageRef} tabIndex={-1} data-test="shift-page">
      <MenuPageHeader
        title={mainMenuTxt('main-menu.shift-page-title')}
        hasAlerts={props.hasAlerts}
        disabled={disabled}
        onMenuClick={props.showMainMenu}
      />
      <div className={styles.notices}>
        {props.warning && <Notice testId="shift-warning" messages={[props.warning]} />}
        {isReconciliationMissing && (
          <ReconciliationNotice
            disabled={disabled}
            onRetry={() => void runAction(props.onReconcile)}
            onDismiss={props.onDismissReconciliation}
          />
        )}
        {isOpen && deferredReceipts.count + deferredReceipts.cash > 0 && (
          <DeferredReceiptsNotice
            count={deferredReceipts.count}
            amount={priceInText(deferredReceipts.amount)}
            cash={deferredReceipts.cash}
            disabled={disabled}
            onShow={props.onShowDeferredReceipts}
          />
        )}
      </div>
      <main className={styles.columns}>
        <div className={styles.side}>
          <section className={styles.card} aria-label={mainMenuTxt('main-menu.shift-page-title')}>
            <Text variant="header2" dataTestId="shift-state">
              {title}
            </Text>
            <Text variant="body-s" className={styles.details}>
              {details}
            </Text>
            <Button
              ref={primaryButtonRef}
              size="big"
              fullWidth
              // Enter alone never closes a shift: no ring round the button promises that.
              alwaysShowFocusRing={!isOpen}
              className={isOpen ? styles.deaf : undefined}
              testId="shift-button"
              title="Ctrl+Enter"
              aria-keyshortcuts="Control+Enter"
              disabled={disabled || state.status === 'loading'}
              loading={isWorking}
              {...actionLogProps(isOpen ? 'ShiftUI/CloseShift' : 'ShiftUI/OpenShift')}
              onClick={() => void activateShift('mouse')}
            >
              {shiftTxt(isOpen ? 'shift.close-shift-button' : 'shift.open-button')}
              <kbd>Ctrl+Enter</kbd>
            </Button>
          </section>
          <section className={styles.card} aria-label={shiftTxt('shift-drawer-cash.amount-in-cash-register')}>
            <Text variant="body-s" className={styles.details}>
              {shiftTxt('shift-drawer-cash.amount-in-cash-register')}
            </Text>
            <Text className={styles.drawer} dataTestId="drawer-sum">
              {priceInText(drawer)}
            </Text>
            <div className={styles.buttons}>
              {(['cashIn', 'cashOut'] as const).map((kind) => (
                <Button
                  key={kind}
                  view="secondary"
                  size="medium"
                  fullWidth
                  testId={kind === 'cashIn' ? 'cash-in-button' : 'cash-out-button'}
                  disabled={disabled || !isOpen}
                  {...actionLogProps(kind === 'cashIn' ? 'ShiftUI/CashIn' : 'ShiftUI/CashOut')}
                  onClick={() => void moveCash(kind)}
                >
                  {shiftTxt(kind === 'cashIn' ? 'shift.cash-in-button' : 'shift.cash-out-button')}
                </Button>
              ))}
              <Button
                view="secondary"
                size="medium"
                fullWidth
                testId="expense-button"
                disabled={disabled || !isOpen}
                {...actionLogProps('ShiftUI/Expense')}
                onClick={() => props.onExpense()}
              >
                {shiftTxt('shift.expense-button')}
              </Button>
            </div>
          </section>
        </div>
        <ShiftStatistics
          figures={figures}
          drawer={drawer}
          drawerAfter={state.status === 'closed' ? state.drawer : undefined}
          cashOfOthers={props.cashOfOthers}
          takesDebts={props.takesDebts}
        />
      </main>
      {dialog?.kind === 'drawer' && (
        <DrawerCashDialog
          dialog={dialog.request}
          onSubmit={async (amount, comment) => {
            const way = dialog.request.kind === 'cashIn' ? 'cash-in' : 'cash-out';
            const isMoved = await props.onMoveCash(way, toKopecks(amount), comment);
            if (isMoved) dialog.answer();
            return isMoved;
          }}
          onClose={() => dialog.answer()}
        />
      )}
      {dialog?.kind === 'shift' && (
        <ShiftDrawerCashDialog
          dialog={dialog.request}
          onSubmit={(amount) => dialog.answer({ amount })}
          onClose={() => dialog.answer()}
        />
      )}
    </MenuPage>
  );
}
