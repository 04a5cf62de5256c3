import type { KeyboardEvent, ReactNode } from 'react';
import { actionLogProps } from '#shared/page/action-log.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Flex, IconButton, Modal, Text } from '#ui-kit/index.ts';
import styles from './CashModal.module.css';

type Props = {
  /** Of the dialog's container. */
  id: string;
  title: string;
  submitText: string;
  /** Names the key that submits. */
  submitTitle: string;
  submitLogId: string;
  /** What was submitted is being done. */
  isWorking?: boolean;
  isMoneyOut?: boolean;
  /** The content focuses a field of its own. */
  autoFocusable: boolean;
  children: ReactNode;
  onSubmit: () => void;
  onClose: () => void;
  onKeyDown: (event: KeyboardEvent) => void;
};

/** The frame of every dialog that asks for cash. */
export function CashModal(props: Props) {
  const { id, title, submitText, submitTitle, submitLogId, autoFocusable, children } = props;
  return (
    <Modal
      open
      title={title}
      dataTestId="modal"
      onClose={props.onClose}
      options={{
        width: 660,
        autoFocusable,
        isMoneyOut: props.isMoneyOut,
        actionButton: null,
        cancelButton: null,
        closeButton: (
          <IconButton
            icon={Icons.Close}
            title="Escape"
            aria-label="Escape"
            dataTestId="modal-close-button"
            onClick={() => props.onClose()}
          />
        ),
        okButton: (
          <Button
            size="medium"
            fullWidth
            testId="modal-submit-button"
            title={submitTitle}
            loading={props.isWorking}
            {...actionLogProps(submitLogId)}
            onClick={() => props.onSubmit()}
          >
            {submitText}
          </Button>
        ),
        containerProps: { id, onKeyDown: props.onKeyDown },
      }}
    >
      <Flex direction="column" gap={16}>
        {children}
      </Flex>
    </Modal>
  );
}

type FieldProps = { dataTestId: string; label: string; error?: string; children: ReactNode };

/** A labelled input with what is wrong about it. */
export function CashField({ dataTestId, label, error, children }: FieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input is the child
    <label className={styles.field} data-test={dataTestId}>
      <Text variant="body-s">{label}</Text>
      {children}
      {error && (
        <Text variant="caption-s" role="alert" className={styles.error} dataTestId="field-error">
          {error}
        </Text>
      )}
    </label>
  );
}
