/*
 * Shows the orders page of this program or the older one handed in, by a feature flag.
 */
import type { ReactNode } from 'react';
import { removeWithFlag } from '#maintenance/flags/page/feature-flagged.tsx';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { type OrdersPageProps, OrdersPage as OwnPage } from '#screens/documents/orders/index.ts';

// Runs once, when the module is loaded, not with each render.
removeWithFlag('useNxOrdersPage', 'Прежняя страница заказов покупателей');

/** The customers' orders, in the form that the store's flag chooses. */
export const OrdersPage = ({ legacyPage, ...props }: OrdersPageProps & { legacyPage: ReactNode }) =>
  useFeatureFlag('useNxOrdersPage') ? <OwnPage {...props} /> : legacyPage;
