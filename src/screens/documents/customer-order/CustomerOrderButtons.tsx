/*
 * Shows up to two buttons for a customer's order, one for the main operation and one for a sale,
 * and leaves what they do to the parent's callbacks. Availability hides a button and doesn't
 * disable it.
 */
import { clsx } from 'clsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Flex, Icon } from '#ui-kit/index.ts';
import styles from './CustomerOrderButtons.module.css';
import { customerOrderTxt } from './texts.ts';

type Props = {
  onMainOperation?: () => void;
  onDemand: () => void;
  isMainOperationAvailable?: boolean;
  isDemandAvailable?: boolean;
  mainOperationText?: string;
  /** The buttons keep their place in the order of Tab; otherwise they come first. */
  enableDefaultHotkeyFlow?: boolean;
};

/** What can be done with a customer's order. */
export function CustomerOrderButtons(props: Props) {
  // Both count as available unless the parent says false, so leaving a prop out shows the button.
  const { onMainOperation, onDemand, isMainOperationAvailable = true, isDemandAvailable = true } = props;
  const { mainOperationText, enableDefaultHotkeyFlow } = props;
  // Without this an empty Flex would still take up its bottom margin.
  if (!isMainOperationAvailable && !isDemandAvailable) return null;
  const hasBoth = isMainOperationAvailable && isDemandAvailable;
  // The place is fixed for each button: a sale button that stands alone still gets 2, not 1.
  const button = (place: number) => ({
    testId: 'button',
    size: 'small' as const,
    tabIndex: enableDefaultHotkeyFlow ? undefined : place,
    className: clsx(hasBoth && styles.wide),
  });
  return (
    <Flex gap={16} mb={16} justifyContent={isMainOperationAvailable ? 'space-between' : 'flex-end'}>
      {isMainOperationAvailable && (
        <Button {...button(1)} fullWidth onClick={() => onMainOperation?.()}>
          <Icon data={Icons.CashPayment24} size={24} aria-hidden="true" />
          {mainOperationText ?? customerOrderTxt('customer-order-buttons.main-operation-text')}
        </Button>
      )}
      {isDemandAvailable && (
        <Button {...button(2)} fullWidth={isMainOperationAvailable} onClick={() => onDemand()}>
          <Icon data={Icons.CashPayment24} size={24} aria-hidden="true" />
          {customerOrderTxt('customer-order-buttons.create-sale-button')}
        </Button>
      )}
    </Flex>
  );
}
