import { useEffect } from 'react';
import { beginReturn } from '../../desk/begin-return.ts';
import { tellCashier } from '../../tell-cashier.ts';
import type { PageProps } from '../page-props.ts';
import { SalePage } from './SalePage.tsx';

/** The sale page in return mode; with a receipt that is open the cashier is asked. */
export function SaleReturnPage(props: PageProps) {
  const { workstation, openPage } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the menu's entry is chosen
  useEffect(() => {
    beginReturn(workstation.getDesk()).catch(tellCashier);
    openPage('DemandPage');
  }, []);
  return <SalePage {...props} />;
}
