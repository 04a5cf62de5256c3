import type { ComponentType } from 'react';
import type { PageId } from '#screens/shell/menu/index.ts';
import type { PageProps } from './page-props.ts';
import { SalePage } from './sale-page.tsx';

/** The page behind each entry of the main menu. */
export const PAGES: Partial<Record<PageId, ComponentType<PageProps>>> = {
  DemandPage: SalePage,
};
