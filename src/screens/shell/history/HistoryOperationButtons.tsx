/*
 * Gives the history's receipt its buttons for a return and a printed copy, and a notice for a
 * return that can't be made. Both parts leave the work to their callers.
 */
import { PrintGoodCheckButton } from '#screens/sale/printing/PrintGoodCheckButton.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Dialog, Flex, Icon } from '#ui-kit/index.ts';
import { historyTxt } from './texts.ts';

type Props = { onReturn: () => void; onPrintGoodCheck: () => Promise<void>; isReturnAvailable?: boolean };

/**
 * The return button is there unless isReturnAvailable is false; printing is offered either way.
 * Positive tab indexes put these two ahead of elements without one when the cashier moves by Tab.
 */
export const HistoryOperationButtons = ({ onReturn, onPrintGoodCheck, isReturnAvailable = true }: Props) => (
  <Flex justifyContent="flex-end" gap={16} mb={16}>
    {isReturnAvailable && (
      <Button tabIndex={1} testId="button" view="secondary" size="medium" onClick={() => onReturn()}>
        <Icon data={Icons.Return24} size={24} aria-hidden="true" />
        {historyTxt('history-operation-buttons.create-return-button')}
      </Button>
    )}
    <PrintGoodCheckButton tabIndex={2} view="secondary" size="medium" onClick={onPrintGoodCheck} />
  </Flex>
);

type UnavailableProps = { open: boolean; changeOpen: (open: boolean) => void };

/** The return of a sale on credit. */
export function HistoryDialogReturnUnavailable({ open, changeOpen }: UnavailableProps) {
  // OK and cancel do the same: the notice only asks its owner to close it, and open changes there.
  const close = () => changeOpen(false);
  return (
    <Dialog
      open={open}
      tabIndex={0}
      title={historyTxt('returns-temporarily-unavailable')}
      okText="OK"
      okButtonProps={{ view: 'primary' }}
      onOk={close}
      onCancel={close}
    >
      {historyTxt('function-returning-sale-credit-under-development')}
    </Dialog>
  );
}
