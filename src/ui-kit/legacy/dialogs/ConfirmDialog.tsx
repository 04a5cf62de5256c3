/*
 * Asks a question in the kit's Dialog and reports the answer through callbacks. It keeps no state,
 * so the caller must turn `show` off. Each answer is a pair of label and call, and
 * `primaryIsCancel` decides which pair gets which button.
 */
import { Button } from '../../button/index.ts';
import { Dialog } from '../../dialog/index.ts';
import { uiTxt } from './ui-txt.ts';

type Props = {
  /** The question. */
  message: string;
  show: boolean;
  autoFocus?: boolean;
  /** Given, a press beside the dialog closes it. */
  onRequestClose?: (show: false) => void;
  submitCallback: () => void;
  cancelCallback: () => void;
  submitLabel?: string;
  cancelLabel?: string;
  /** The highlighted button cancels. */
  primaryIsCancel?: boolean;
};

export function ConfirmDialog(props: Props) {
  // With onRequestClose given, dismissing the dialog calls it with false and cancelCallback isn't
  // run; without it, dismissing counts as cancelling.
  const { onRequestClose, cancelCallback, primaryIsCancel = false } = props;
  const submit = {
    label: props.submitLabel ?? uiTxt('confirm-dialog.confirm-button-label'),
    call: props.submitCallback,
  };
  const cancel = { label: props.cancelLabel ?? uiTxt('confirm-dialog.cancel-button-label'), call: cancelCallback };
  // The second pair takes the highlighted OK place. By default that is submit; with
  // `primaryIsCancel` OK runs cancelCallback and the plain button submits.
  const [first, second] = primaryIsCancel ? [submit, cancel] : [cancel, submit];
  return (
    <Dialog
      id="ConfirmingDialogElement"
      open={props.show}
      closable={false}
      overlayClosable={Boolean(onRequestClose)}
      autoFocusable={props.autoFocus}
      title={props.message}
      onCancel={() => (onRequestClose ? onRequestClose(false) : cancelCallback())}
      cancelButton={
        <Button
          size="medium"
          tabIndex={1}
          view={primaryIsCancel ? 'outlined-info' : 'secondary'}
          onClick={() => first.call()}
        >
          {first.label}
        </Button>
      }
      okText={second.label}
      onOk={second.call}
      okButtonProps={{ tabIndex: 2, view: primaryIsCancel ? 'primary' : 'primary-danger' }}
    />
  );
}
