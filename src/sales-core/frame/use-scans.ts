import { useEffect, useRef } from 'react';
import type { PageId } from '#screens/shell/menu/index.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { MODAL_FOCUS_LOCK_SELECTOR } from '#shared/page/focus.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { isPageAtWork } from '#shared/page/page-work.ts';
import { receiveGoods } from '#shared/page/scanner.ts';
import { type AlertHandle, showAlert } from '#ui-kit/index.ts';
import { findByCode, isOfGoods } from '../desk/goods-source.ts';
import { openSaleOfReceipt } from '../pages/history/sale-of-receipt.ts';
import type { Workstation } from '../session/workstation.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

const CONFIRMED_FOR = 3000;

/** Whether a scan leads from there to the sale: whoever leaves a list loses nothing. */
const MAY_LEAVE: Readonly<Record<PageId, boolean>> = {
  DemandPage: true,
  SaleReturnPage: false,
  ShiftPage: true,
  HistoryPage: true,
  TapBeerPage: false,
  OrdersPage: true,
  DeferredReceiptPage: true,
  SettingsPage: false,
  HelpPage: false,
};

/** Something may stand in an open window, or the page is at work. */
const isInUse = () =>
  document.querySelector(`${MODAL_FOCUS_LOCK_SELECTOR} :is(input, textarea)`) !== null || isPageAtWork();

/**
 * A scan on any page is a scan, and leads back to the sale, whose keys come next. Where the cashier is in the middle of
 * something, a word tells that it came.
 */
export function useScans(workstation: Workstation, page: PageId, openPage: (page: PageId) => void) {
  // A page that takes scans itself must stay the newest receiver.
  const shown = useLatest(page);
  const asked = useRef<AlertHandle>(undefined);
  useEffect(() => {
    // The cashier has the question before his eyes now.
    if (page === 'DemandPage') void asked.current?.close();
  }, [page]);
  useEffect(
    () =>
      receiveGoods({
        isOfGoods,
        isLabel: async (code) =>
          (await findByCode(code)).length > 0 && !(await workstation.counterpartyManager.findByCard(code)),
        take(code) {
          const scan = async () => {
            const arrival = await workstation.getDesk().scan(code);
            const isSelling = shown.current === 'DemandPage';
            const mayLeave = isSelling || (MAY_LEAVE[shown.current] && !isInUse());
            if (arrival === 'receipt' && mayLeave) openSaleOfReceipt(openPage, code);
            else if (arrival === 'receipt') showAlert({ content: salePageTxt('code.is-receipt') });
            else if (isSelling || arrival === 'refused') return;
            else if (mayLeave) openPage('DemandPage');
            else if (arrival === 'asked') {
              void asked.current?.close();
              asked.current = showAlert({ content: salePageTxt('code.asked') });
            } else showAlert({ type: 'success', duration: CONFIRMED_FOR, content: salePageTxt('code.added') });
          };
          runInBackground(scan(), 'Отсканированный код не обработан');
        },
      }),
    [workstation, shown, openPage],
  );
}
