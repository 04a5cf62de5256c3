import { useMemo } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { maskSecrets } from '#shared/logger/mask.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { ResultView } from './ResultView.tsx';
import type { PiotDiagnosticSources } from './run.ts';
import { piotDiagnosticSlice, startPiotDiagnostic } from './slice.ts';

const { selectors } = piotDiagnosticSlice;

type Props = PiotDiagnosticSources & { id?: string; className?: string };

/** The last diagnostic of the workstation, and the way to the next one. */
export function PIoTDiagnosticScreen({ id, className, readFr, readApp, readHost }: Props) {
  const { status, result } = useAppSelector(selectors.diagnostic);
  const view = useAppSelector(selectors.resultView);
  const checkError = useAppSelector(selectors.checkError);
  const hasServices = useFeatureFlag('piotEnvDiagnosticPart2');
  // It leaves the shop, and the register's record holds how to connect to it.
  const copyText = useMemo(() => result && JSON.stringify(maskSecrets(result), null, 2), [result]);
  return (
    <ResultView
      id={id}
      className={className}
      checking={status === 'running'}
      lastCheckedAt={result?.completedAt}
      checkError={hasServices ? checkError : undefined}
      result={view}
      copyText={copyText}
      onCheck={() => startPiotDiagnostic({ readFr, readApp, readHost })}
    />
  );
}
