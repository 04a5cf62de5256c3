/*
 * Lays out the diagnostic: the button that starts a check, the copy button, the age of the last
 * check, a warning and the sections found. It keeps no state of its own; everything shown comes in
 * through props, and a click only calls back. The text to copy arrives ready, apart from the view
 * that is drawn.
 */
import { clsx } from 'clsx';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { copyToClipboard } from '#shared/page/clipboard.ts';
import { Button, Flex, Notification, showAlert } from '#ui-kit/index.ts';
import type { DiagnosticSectionId, PiotDiagnosticView } from '../view.ts';
import { DiagnosticSection } from './DiagnosticSection.tsx';
import { LastCheckText } from './LastCheckText.tsx';
import styles from './PIoTDiagnostic.module.css';

type Props = {
  id?: string;
  className?: string;
  /**
   * Changes only the wording and `aria-busy`. The button keeps calling `onCheck`, so the receiver
   * has to cope with a click during a run.
   */
  checking: boolean;
  lastCheckedAt?: string;
  checkError?: string;
  /**
   * The order of its keys is the order on the screen; a section without a value is left out.
   */
  result?: PiotDiagnosticView;
  /**
   * Goes to the clipboard exactly as given, so secrets have to be masked before it gets here.
   */
  copyText?: string;
  onCheck: () => void;
};

/**
 * Success and failure are both told by an alert that stays for three seconds.
 */
function copy(text: string) {
  const tell = (type: 'success' | 'warning', content: string) => showAlert({ type, content, duration: 3000 });
  copyToClipboard(
    text,
    () => tell('success', PIoTDiagnosticTxt('result-view.copied')),
    () => tell('warning', PIoTDiagnosticTxt('result-view.not-copied')),
  );
}

export function ResultView(props: Props) {
  const { id, className, checking, lastCheckedAt, checkError, result, copyText, onCheck } = props;
  const canCopy = useFeatureFlag('piotEnvDiagnosticCopyButton');
  return (
    <div id={id} className={clsx(styles.result, className)}>
      <Flex gap={16} alignItems="center" wrap>
        {/* Disabled, it would lose the focus. */}
        <Button tabIndex={0} aria-busy={checking} testId="piot-check" onClick={onCheck}>
          {PIoTDiagnosticTxt(checking ? 'result-view.checking' : 'result-view.check')}
        </Button>
        {canCopy && copyText && (
          <Button tabIndex={0} view="secondary" testId="piot-copy" onClick={() => copy(copyText)}>
            {PIoTDiagnosticTxt('result-view.copy')}
          </Button>
        )}
        <LastCheckText lastCheckedAt={lastCheckedAt} />
      </Flex>
      {checkError && <Notification type="warning">{checkError}</Notification>}
      {result && (
        <div className={styles.sections}>
          {(Object.keys(result) as DiagnosticSectionId[]).map(
            (section) =>
              result[section] && <DiagnosticSection key={section} section={section} values={result[section]} />,
          )}
        </div>
      )}
    </div>
  );
}
