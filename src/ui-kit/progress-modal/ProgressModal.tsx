/*
 * Shows a modal window whose picture, text and ways to close follow the `status` of an operation.
 * The caller owns both `open` and `status`; the window only reports clicks and the wish to close.
 * Each action that is passed becomes a button, and `children` take the place of the status
 * content.
 */
import type { ReactNode } from 'react';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import type { Drawing } from '../icons/drawing.tsx';
import { Icons } from '../icons/Icons.tsx';
import { Loader } from '../loader/index.ts';
import { Modal } from '../modal/index.ts';
import { Text } from '../text/index.ts';

/**
 * The type below is made from these keys, and `renderStatus` checks against them at run time, so a
 * new status is added here.
 */
export const PROGRESS_MODAL_STATUS = { IN_PROGRESS: 'IN_PROGRESS', SUCCESS: 'SUCCESS', ERROR: 'ERROR' } as const;
export type ProgressModalStatus = keyof typeof PROGRESS_MODAL_STATUS;

/**
 * The loader's box and the signs share this size, so the picture takes the same room when the
 * status changes.
 */
const ICON_SIZE = 128;

type Action = { label: string; onClick: () => void; testId?: string };

type Props = {
  open: boolean;
  status: ProgressModalStatus;
  title?: string;
  contentText?: ReactNode;
  onClose: () => void;
  dataTestId?: string;
  statusDataTestId?: string;
  primaryAction?: Action;
  secondaryAction?: Action;
  /** Stands in place of the picture and the text of the status. */
  children?: ReactNode;
};

/** A window for one long operation: it can't be dismissed while the operation runs. */
export function ProgressModal(props: Props) {
  const { open, status, title, contentText, onClose, dataTestId = 'progress-modal', statusDataTestId } = props;
  const isDismissible = status !== 'IN_PROGRESS';
  // `children` that are null or undefined fall back to the status content; with others
  // `renderStatus` isn't called, nor is its check of the status.
  return (
    <Modal
      open={open}
      title={title}
      onClose={onClose}
      dataTestId={dataTestId}
      options={{
        closable: isDismissible,
        overlayClosable: isDismissible,
        autoFocusable: true,
        actionButton: null,
        closeButton: status === 'ERROR' ? undefined : null,
        okButton: renderAction('primary', props.primaryAction),
        cancelButton: renderAction('secondary', props.secondaryAction),
      }}
    >
      {props.children ?? renderStatus(status, contentText, statusDataTestId)}
    </Modal>
  );
}

/**
 * The primary button asks for the focus, so that the keyboard can run it at once. The action is
 * called without the click event.
 */
function renderAction(view: 'primary' | 'secondary', action?: Action) {
  if (!action) return null;
  return (
    <Button
      fullWidth
      size="medium"
      view={view}
      testId={action.testId}
      autoFocus={view === 'primary'}
      onClick={() => action.onClick()}
    >
      {action.label}
    </Button>
  );
}

/**
 * Excluding only IN_PROGRESS, which has the loader, makes a further status a type error until it
 * gets a sign.
 */
const SIGNS: Record<Exclude<ProgressModalStatus, 'IN_PROGRESS'>, Drawing> = {
  SUCCESS: Icons.SuccessSign128,
  ERROR: Icons.WarningSign128,
};

function renderStatus(status: ProgressModalStatus, text: ReactNode, dataTestId?: string) {
  // Types don't hold at run time: an unknown status would otherwise find no entry in `SIGNS` and
  // reach the icon as undefined.
  if (!(status in PROGRESS_MODAL_STATUS)) throw new Error(`Неизвестный статус ProgressModal: ${status}`);
  const picture =
    status === 'IN_PROGRESS' ? (
      <Flex centerContent width={ICON_SIZE} height={ICON_SIZE}>
        <Loader />
      </Flex>
    ) : (
      <Icon data={SIGNS[status]} size={ICON_SIZE} aria-hidden="true" />
    );
  return (
    <Flex direction="column" alignItems="center" gap={16} data-test={dataTestId}>
      {picture}
      <Text variant="body-l" align="center">
        {text}
      </Text>
    </Flex>
  );
}
