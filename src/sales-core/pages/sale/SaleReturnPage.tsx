import { useEffect } from 'react';
import { tellCashier } from '../../tell-cashier.ts';
import { clearDesk } from '../history/start-return.ts';
import type { PageProps } from '../page-props.ts';
import { SalePage } from './SalePage.tsx';

/** The sale page in return mode; a receipt that is open stays unless the cashier lets it go. */
export function SaleReturnPage(props: PageProps) {
  const { workstation, openPage } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the menu's entry is chosen
  useEffect(() => {
    clearDesk(workstation.getDesk()).catch(tellCashier);
    openPage('DemandPage');
  }, []);
  return <SalePage {...props} />;
}
