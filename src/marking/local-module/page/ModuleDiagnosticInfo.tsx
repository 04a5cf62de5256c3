/*
 * Runs the module's diagnostic from a button and shows the outcome in a modal, from which it can
 * be copied. The result and the running flag live in the store, while only the modal's being open
 * is local, so closing it doesn't discard the result. The blocks on screen and the copied text are
 * made from the same formatted object.
 */
import { useState } from 'react';
import { copyToClipboard } from '#shared/page/clipboard.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button, CodeHighlight, Flex, Modal, showAlert, Text } from '#ui-kit/index.ts';
import { chzLocalModuleSelectors } from './diagnostic-selectors.ts';
import { dictionaryErrorsChzLocalModule } from './errors.ts';
import { diagnosticText, type FormattedDiagnostic, formatDiagnostic } from './format.ts';
import { chzLocalModuleSlice } from './slice.ts';
import { offlineCheckMarkTxt } from './texts.ts';

const { runDiagnostic } = chzLocalModuleSlice.actions;

/**
 * The first of each pair is a key of the formatted diagnostic and also ends up in the block's test
 * id; the second is the title's text key. `as const` keeps both as literals, so that a misspelt
 * key fails at type checking.
 */
const BLOCKS = [
  ['config', 'diagnostic-screen.configuration-details'],
  ['status', 'diagnostic-screen.system-status'],
  ['statistics', 'module-diagnostic-info.statistics-title'],
] as const;

function copy(diagnostic: FormattedDiagnostic) {
  const tell = (type: 'success' | 'warning', content: string) => showAlert({ type, content, duration: 3000 });
  copyToClipboard(
    diagnosticText(diagnostic),
    () => tell('success', offlineCheckMarkTxt('diagnostic-screen.text-copied-alert')),
    (message) => {
      // An empty message would leave the alert without a reason, so the dictionary's text for code
      // 0 takes its place.
      const reason = message || dictionaryErrorsChzLocalModule(0, '');
      tell('warning', `${offlineCheckMarkTxt('diagnostic-screen.copy-to-clipboard-error')} ${reason}`);
    },
  );
}

/** Asks the module for all that it tells of itself, and shows it. */
export function ModuleDiagnosticInfo() {
  const dispatch = useAppDispatch();
  const { diagnosticResult, isDiagnosticRunning } = useAppSelector(chzLocalModuleSelectors.diagnosticSelector);
  const { host } = useAppSelector(chzLocalModuleSelectors.configFromRemoteSettings);
  const [isOpen, setOpen] = useState(false);
  // Worked out anew at each render, also before the first run, so `formatDiagnostic` has to cope
  // with there being no result yet.
  const formatted = formatDiagnostic(diagnosticResult, host);

  async function run() {
    const outcome = await dispatch(runDiagnostic());
    // A dispatched thunk resolves even when it fails, so the outcome has to be matched. After a
    // failure the modal isn't opened.
    if (runDiagnostic.fulfilled.match(outcome)) setOpen(true);
  }

  return (
    <>
      <Button
        view="secondary"
        size="small"
        loading={isDiagnosticRunning}
        testId="local-module-diagnostic"
        onClick={run}
      >
        {offlineCheckMarkTxt('module-diagnostic-info.module-diagnostic-button')}
      </Button>
      <Modal
        open={isOpen}
        onClose={() => setOpen(false)}
        title={offlineCheckMarkTxt('diagnostic-screen.local-module-diagnostic-title')}
        options={{
          width: 780,
          footer: null,
          overlayClosable: true,
          closeButton: (
            <Button view="secondary" size="small" onClick={() => copy(formatted)}>
              {offlineCheckMarkTxt('diagnostic-screen.copy-to-clipboard-button')}
            </Button>
          ),
        }}
      >
        <Flex direction="column" gap={12}>
          {BLOCKS.map(([part, title]) => (
            <Flex key={part} direction="column" gap={4}>
              <Text variant="header3">{offlineCheckMarkTxt(title)}</Text>
              <CodeHighlight code={formatted[part]} dataTestId={`local-module-${part}`} />
            </Flex>
          ))}
        </Flex>
      </Modal>
    </>
  );
}
