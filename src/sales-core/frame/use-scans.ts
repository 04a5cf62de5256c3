import { useEffect } from 'react';
import type { PageId } from '#screens/shell/menu/index.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { showAlert } from '#ui-kit/index.ts';
import type { Workstation } from '../session/workstation.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

const CONFIRMED_FOR = 3000;

/** A scan on any page is a scan; where the receipt can't be seen, a word tells that it came. */
export function useScans(workstation: Workstation, page: PageId) {
  // A page that takes scans itself must stay the newest receiver.
  const isReceiptHidden = useLatest(page !== 'DemandPage');
  useEffect(
    () =>
      receiveScans((code) => {
        const scan = async () => {
          const arrival = await workstation.getDesk().scan(code);
          if (!isReceiptHidden.current || arrival === 'refused') return;
          if (arrival === 'asked') showAlert({ content: salePageTxt('code.asked') });
          else showAlert({ type: 'success', duration: CONFIRMED_FOR, content: salePageTxt('code.added') });
        };
        runInBackground(scan(), 'Отсканированный код не обработан');
      }),
    [workstation, isReceiptHidden],
  );
}
