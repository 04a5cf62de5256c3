import { Later } from '../Later.tsx';
import type { PageProps } from './page-props.ts';
import { SalePage } from './sale/SalePage.tsx';
import { SaleReturnPage } from './sale/SaleReturnPage.tsx';

/** The page behind an entry of the main menu. */
export function Page(props: PageProps) {
  const { page } = props;
  if (page === 'DemandPage') return <SalePage {...props} />;
  if (page === 'SaleReturnPage') return <SaleReturnPage {...props} />;
  return <Later view={page} {...props} />;
}
