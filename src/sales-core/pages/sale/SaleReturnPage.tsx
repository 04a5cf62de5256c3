import { useEffect } from 'react';
import { askCashier } from '../../ask-cashier.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { PageProps } from '../page-props.ts';
import { SalePage } from './SalePage.tsx';

async function beginReturn({ receipt, putAside }: SaleDesk) {
  const { isDemand, positions } = receipt.getState();
  if (!isDemand) return;
  if (positions.length > 0) {
    const isPutAside = await askCashier({
      title: salePageTxt('return.receipt-open'),
      text: salePageTxt('return.receipt-open-text', { count: positions.length }),
      yes: salePageTxt('return.put-aside'),
      no: salePageTxt('return.not-now'),
      isHarmless: true,
    });
    if (!isPutAside) return;
    await putAside();
  }
  await receipt.inTurn((operations) => operations.reset(false));
}

/** The sale page in return mode; a receipt that is open stays unless the cashier puts it aside. */
export function SaleReturnPage(props: PageProps) {
  const { workstation, openPage } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the menu's entry is chosen
  useEffect(() => {
    beginReturn(workstation.getDesk()).catch(tellCashier);
    openPage('DemandPage');
  }, []);
  return <SalePage {...props} />;
}
