import type { ReactNode } from 'react';
import { removeWithFlag } from '#maintenance/flags/page/feature-flagged.tsx';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';

removeWithFlag('useNxOperationsPage', 'Прежняя страница истории операций');

/** The history, in the form that the store's flag chooses. */
export const OperationsPage = ({ page, legacyPage }: { page: ReactNode; legacyPage: ReactNode }) =>
  useFeatureFlag('useNxOperationsPage') ? page : legacyPage;
