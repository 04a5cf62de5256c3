/*
 * Shows the check of a keg's code and boils its outcome down to one word. The components hold no
 * state: what they show comes from their props, and FrWarning hands its two ways out back to the
 * caller. ShowValidationStatus speaks for the fiscal register alone, while verdictOf weighs the
 * register's status together with the marking system's answer, both taken from a MarkValidation.
 */
import { refusesSale } from '#shared/domain/check-record.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Box, Button, Flex, Icon, IconButton, Loader, Modal, Text } from '#ui-kit/index.ts';
import { type FRCheckStatus, mapFRStatus } from '#ui-kit/widgets/mark-status.ts';
import { MarkCheckResult } from '../../../marks-check/views/MarkCheckResult.tsx';
import { beerKegsTxt } from '../../texts.ts';
import type { MarkValidation } from '../use-mark-validation.ts';
import styles from './Kegs.module.css';

type FrWarningProps = { openSettings: () => void; onClose: () => void };

/** Nobody could check the keg's code. */
export const FrWarning = ({ openSettings, onClose }: FrWarningProps) => (
  <Modal
    open
    dataTestId="setKegMark"
    title={beerKegsTxt('create-keg.title')}
    onClose={onClose}
    options={{
      closable: true,
      actionButton: null,
      overlayClosable: true,
      autoFocusable: true,
      okButton: (
        <Button
          size="medium"
          fullWidth
          autoFocus
          onClick={() => {
            // Closing comes first, so if both callbacks touch the same state of the caller,
            // opening the settings has the last word.
            onClose();
            openSettings();
          }}
        >
          {beerKegsTxt('create-keg.configure-kkt-button')}
        </Button>
      ),
      closeButton: (
        <IconButton icon={Icons.Close} dataTestId="modal-close-button" title="Escape" onClick={() => onClose()} />
      ),
    }}
  >
    <Flex direction="column" alignItems="center" gap={16}>
      <Icon data={Icons.WarningSign128} size={128} />
      <Text align="center">{beerKegsTxt('create-keg.fr-warning-kkt-not-connected-message')}</Text>
    </Flex>
  </Modal>
);

export const QrBlock = () => (
  <Box>
    <Icon data={Icons.QrIllustration} size={120} viewBox="0 0 60 60" aria-hidden="true" />
  </Box>
);

export const CustomUomScanError = ({ assortmentName }: { assortmentName: string }) => (
  <Text>
    {`${beerKegsTxt('create-keg.invalid-uom-for-product-prefix')} «${assortmentName}». ${beerKegsTxt('create-keg.custom-uom-scan-error-uom-instruction')}`}
  </Text>
);

const InProgress = () => (
  <Flex alignItems="center" gap={16} data-test="IN_PROGRESS">
    <Loader className={styles.loader} />
    <Text>{beerKegsTxt('create-keg.validation-code-check')}</Text>
  </Flex>
);

/**
 * A status that mapFRStatus learns to map needs a text here too: the cast in ShowValidationStatus
 * keeps the compiler from noticing a missing key.
 */
const DESCRIPTIONS = {
  SUCCESS: 'create-keg.validation-success-message',
  FAILED: 'marks-table.empty-errors-message',
  UNKNOWN: 'create-keg.failed-to-verify-code',
  TIMEOUT_ERROR: 'create-keg.marking-code-validation-timeout-error',
} as const;

/** What the fiscal register says of the keg's code, if it has one. */
export function ShowValidationStatus({ mark, frStatus }: { mark: string; frStatus?: FRCheckStatus }) {
  // Must come before the status is looked at, or a keg without a code would be shown as being
  // checked or with a verdict on a code it doesn't have.
  if (mark === NO_CODE) return <Text>{beerKegsTxt('create-keg.without-code-button')}</Text>;
  const status = mapFRStatus(frStatus);
  // Whatever mapFRStatus has no result for counts as still running, so the loader stays until a
  // mapped status arrives.
  if (!status) return <InProgress />;
  const description = beerKegsTxt(DESCRIPTIONS[frStatus as keyof typeof DESCRIPTIONS]);
  return <MarkCheckResult source="FR" status={status} description={description} />;
}

/** How the check of a keg ended. A refusal of the marking system needs no word of the register. */
export function verdictOf({ mark, status, chzCheckResult }: MarkValidation): 'checking' | 'passed' | 'refused' {
  // An empty mark is how useMarkValidation starts, before any result. While the marking system is
  // at INITIAL the answer is 'checking', even if the register already says FAILED.
  if (!mark || chzCheckResult.status === 'INITIAL') return 'checking';
  // Stands before the register's progress is looked at: a refused code with the register at
  // IN_PROGRESS is 'refused' at once.
  if (refusesSale(chzCheckResult) || status === 'FAILED') return 'refused';
  // Only the two unfinished statuses hold the keg back here. Any other passes, so UNKNOWN or
  // TIMEOUT_ERROR from the register gives 'passed' when the marking system doesn't refuse.
  return status === 'INITIAL' || status === 'IN_PROGRESS' ? 'checking' : 'passed';
}
