/*
 * Lists past operations from the journal and lets the cashier look at one, print it again, confirm
 * money given back or start a return. A clicked row, a scanned code and a code that was left for
 * this page all end in `show`, which fills `open`. Then `window` decides what lies over the card,
 * and `returned` holds the sale that a return is planned from. An operation of the kind `debt`
 * gets its own window instead of the card.
 */
import { useEffect, useMemo, useState } from 'react';
import { givenBack } from '#payments/model/payment.ts';
import {
  DebtRepaymentInfoModal,
  HistoryDialogReturnUnavailable,
  HistoryPage as HistoryView,
  OperationCard,
  OperationsPage,
} from '#screens/shell/history/index.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveOwn } from '#shared/page/scanner.ts';
import { showAlert } from '#ui-kit/index.ts';
import type { PastOperation } from '../../journal/history.ts';
import { fiscalSignOf } from '../../journal/history-query.ts';
import { owedAt, sumOf } from '../../journal/sale.ts';
import { READING, tellCashier } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import type { Known } from '../../till/returns/plan-return.ts';
import { findKnown, isRepaid } from '../../till/returns/return-terms.ts';
import type { PageProps } from '../page-props.ts';
import { usePaperPrinter } from '../use-paper-printer.tsx';
import { debtRepaymentInfo } from './debt-info.ts';
import { goodsCheck } from './goods-check.ts';
import { type OpenOperation, openOperation } from './open-operation.ts';
import { operationSum, toOperationRow } from './operation-row.ts';
import { SaleReturn } from './SaleReturn.tsx';
import { findSaleOfPiece } from './sale-of-piece.ts';
import { takeWantedReceipt } from './sale-of-receipt.ts';
import { useOperations } from './use-operations.ts';

/** The window over the list. */
type Window = 'card' | 'return' | 'on-credit';

function History({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { journal, shiftManager, cashierManager, signIn } = workstation;
  const shiftId = useSelector(shiftManager.store, ({ shift }) => shift?.id ?? '');
  const { operations, query, loading, error, hasMore, search, loadMore } = useOperations(journal, shiftId);
  const [open, setOpen] = useState<OpenOperation>();
  const [window, setWindow] = useState<Window>('card');
  const [returned, setReturned] = useState<Known>();

  async function show(operation: PastOperation) {
    // Reset before anything is opened: with `return` still set, the new operation would meet the
    // `returned` of the previous one.
    setWindow('card');
    setOpen(await openOperation(operation, workstation));
    // Comes after `setOpen`, so the card appears even if this call fails.
    if (operation.leftId) await workstation.getDesk().checkout.showLeft(operation.leftId);
  }
  async function confirmGivenBack({ operation }: OpenOperation) {
    // Awaited first: if the journal can't take the answer, the steps below don't run and the card
    // goes on offering the confirmation.
    await journal.answerNotice(operation.owedId!);
    givenBack(operation.owedId!);
    // The operation in hand still has the id that it was read with. Opening a copy without it
    // makes the card drop its `owed` part at once.
    await show({ ...operation, owedId: null });
  }
  /**
   * A piece that was sold here isn't sold once more: it has come back, and its sale is looked for. So is that of a printed
   * receipt.
   */
  async function showSaleOf(code: string): Promise<boolean> {
    try {
      // A code with a fiscal sign is a receipt's and is looked up in the journal as text; any
      // other is treated as the code of a piece.
      const isReceipt = fiscalSignOf(code) !== undefined;
      const sale = isReceipt
        ? (await journal.find({ shiftId, text: code, limit: 1 }))[0]
        : await findSaleOfPiece(journal, code);
      if (sale) await show(sale);
      else if (isReceipt) showAlert({ duration: READING, content: documentTxt('history.no-receipt') });
      // Tells `receiveOwn` whether the code was dealt with here. A receipt's code counts even when
      // nothing is found, since the alert has answered it; a piece without a sale gives false.
      return isReceipt || sale !== undefined;
    } catch (failure) {
      tellCashier(failure);
      // The cashier has been told of the failure, so the code counts as dealt with.
      return true;
    }
  }
  // The scanner's listener outlives a render. Through this reference it calls the newest
  // `showSaleOf`, which searches with the current shift; a direct closure would keep the shift of
  // the render that set it.
  const latest = useLatest(showSaleOf);
  useEffect(() => receiveOwn((code) => latest.current(code)), [latest]);
  useEffect(() => {
    // Goes the same way as a scanned code, but what `showSaleOf` answers is of no use here.
    const code = takeWantedReceipt();
    if (code) void latest.current(code);
  }, [latest]);
  const showCard = () => setWindow('card');

  const rows = useMemo(
    () =>
      operations.map((operation, index) => {
        const cashier = cashierManager.findById(operation.cashierId);
        return toOperationRow(operation, index, cashier ? formatCashierName(cashier) : '');
      }),
    [operations, cashierManager],
  );

  /** Goods on credit come back once nothing is owed for them. */
  async function beginReturn({ sale }: Known) {
    const { counterpartyId = '' } = sale.body.document;
    const isOnCredit = sumOf(sale.payments, 'figure', 'debt') > 0;
    // The return is held back only if all three hold: part of the sale was on credit, the buyer
    // still owes something, and this very sale isn't repaid. So a buyer who owes for another
    // purchase can still return a repaid one. The order also spares the journal both queries for a
    // sale without debt.
    const isOwed =
      isOnCredit &&
      (await journal.debtOf(createId('native', counterpartyId, 'Counterparty'))) > 0 &&
      !(await isRepaid(journal, sale));
    // Read from the journal anew instead of using the argument, so that returns recorded since the
    // card was opened are counted. It is set along with the window, since the return dialog isn't
    // drawn without it.
    setReturned(await findKnown(journal, sale.id));
    setWindow(isOwed ? 'on-credit' : 'return');
  }

  const paper = usePaperPrinter(workstation);
  const printAgain = (document: OpenOperation) =>
    paper.print(goodsCheck(document, { store: signIn.store.name }), operationSum(document.operation));

  const isSale = open?.known?.sale.direction === 'sale';
  // With kept quantities of 0 and 1 the return stays available; with 0 and 0 it doesn't. `every`
  // is true for an empty list as well.
  const isAllReturned = isSale && open.kept.every(({ quantity }) => quantity === 0);
  return (
    <HistoryView
      {...{ rows, query, loading, error, hasMore, hasAlerts, showMainMenu, onRunSync }}
      onSearch={search}
      onMore={loadMore}
      onOpen={(index) => void show(operations[index]!).catch(tellCashier)}
    >
      {open?.operation.kind === 'debt' && (
        <DebtRepaymentInfoModal
          open
          repayment={debtRepaymentInfo(open.operation, cashierManager.findById(open.operation.cashierId))}
          comment={open.known?.sale.body.document.description}
          onClose={() => setOpen(undefined)}
        />
      )}
      {open && open.operation.kind !== 'debt' && (
        <OperationCard
          title={open.title}
          positions={open.positions}
          information={open.information}
          qrCodes={open.qrCodes}
          receipt={
            open.known && {
              isReturnAvailable: isSale && !isAllReturned,
              isAllReturned,
              // The fresh reading in `beginReturn` takes a moment, so the card stays on the screen
              // until the next window is chosen.
              onReturn: () => void beginReturn(open.known!).catch(tellCashier),
              onPrint: () => printAgain(open),
            }
          }
          isRefused={open.operation.isRefused}
          owed={
            open.operation.owedId
              ? {
                  at: open.operation.payments.flatMap(({ way }) => owedAt(way) ?? [])[0] ?? 'bank',
                  onGivenBack: () => void confirmGivenBack(open).catch(tellCashier),
                }
              : undefined
          }
          onClose={() => setOpen(undefined)}
        />
      )}
      {open && returned && window === 'return' && (
        <SaleReturn {...{ workstation, openPage }} open={open} known={returned} onClose={showCard} />
      )}
      {paper.dialog}
      <HistoryDialogReturnUnavailable open={window === 'on-credit'} changeOpen={showCard} />
    </HistoryView>
  );
}

/** The one form that there is stands for both: a flag switched off must not leave an empty screen. */
export function HistoryPage(props: PageProps) {
  // One element serves both props, so the choice between them changes nothing on the screen.
  const page = <History {...props} />;
  return <OperationsPage page={page} legacyPage={page} />;
}
