import { Later } from '../Later.tsx';
import type { PageProps } from './page-props.ts';
import { SalePage } from './sale/SalePage.tsx';

/** The page behind an entry of the main menu. */
export function Page(props: PageProps) {
  // The first one that a cashier sees.
  if (props.page === 'DemandPage') return <SalePage {...props} />;
  return <Later view="AnyPage" {...props} />;
}
