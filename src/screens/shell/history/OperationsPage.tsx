import type { ReactNode } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';

/** The history, in the form that the store's flag chooses. */
export const OperationsPage = ({ page, legacyPage }: { page: ReactNode; legacyPage: ReactNode }) =>
  useFeatureFlag('useNxOperationsPage') ? page : legacyPage;
