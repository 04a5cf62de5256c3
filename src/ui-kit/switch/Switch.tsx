/*
 * Draws an on/off switch as a label around a native checkbox and a decorative track. The checkbox
 * holds the state, either controlled through checked or on its own from defaultChecked. A mouse
 * click on the label and a key press on it both end in a click of the checkbox, whose change event
 * reports the new state to onChange.
 */
import { useMergeRefs } from '@floating-ui/react';
import { clsx } from 'clsx';
import { type KeyboardEvent, type ReactNode, type Ref, useRef } from 'react';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import hidden from '../styles/Hidden.module.css';
import { Text } from '../text/index.ts';
import styles from './Switch.module.css';

type Props = {
  ref?: Ref<HTMLInputElement>;
  children?: ReactNode;
  checked?: boolean;
  defaultChecked?: boolean;
  disabled?: boolean;
  description?: ReactNode;
  tabIndex?: number;
  /**
   * Gets the new state, not the event.
   */
  onChange?: (checked: boolean) => void;
  dataTestId?: string;
  focusDataTestId?: string;
};

/** The label is the tab stop, not the checkbox inside, so that a switch has one. */
export function Switch(props: Props) {
  // tabIndex goes to the label. A disabled switch gets none and so drops out of the tab order.
  const { ref, children, checked, defaultChecked, disabled, description, tabIndex = 0 } = props;
  const { onChange, dataTestId, focusDataTestId } = props;
  const id = useUniqueId();
  const checkbox = useRef<HTMLInputElement>(null);
  // The key handler needs the checkbox itself and the caller may ask for it through ref, so one
  // callback fills both.
  const mergedRef = useMergeRefs([checkbox, ref]);

  const toggleOnKey = (event: KeyboardEvent) => {
    // A label is not activated by the keyboard on its own, so Enter and Space are handled here;
    // other keys keep their usual effect.
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Without this a Space on the focused label would also scroll the page.
    event.preventDefault();
    // A native click toggles the checkbox and fires its change event, so keys take the same path
    // as the mouse. On a disabled checkbox click() does nothing, which is why the handler does not
    // check disabled.
    checkbox.current?.click();
  };

  return (
    <label
      htmlFor={id}
      className={clsx(styles.switch, disabled && styles.disabled)}
      data-test={focusDataTestId}
      tabIndex={disabled ? undefined : tabIndex}
      onKeyDown={toggleOnKey}
    >
      <input
        ref={mergedRef}
        id={id}
        type="checkbox"
        // biome-ignore lint/a11y/useAriaPropsForRole: the checkbox tells its own state
        role="switch"
        tabIndex={-1}
        className={hidden.native}
        checked={checked}
        defaultChecked={defaultChecked}
        disabled={disabled}
        data-test={dataTestId}
        onChange={(event) => onChange?.(event.target.checked)}
      />
      <span className={styles.track}>
        <span className={styles.slider}>
          <Icon data={Icons.CheckSwitch} size={18} className={styles.on} aria-hidden="true" />
          <Icon data={Icons.CloseSwitch} size={18} className={styles.off} aria-hidden="true" />
        </span>
      </span>
      <Flex direction="column" minWidth={0}>
        {typeof children === 'string' ? <Text variant="body-s">{children}</Text> : children}
        {description && (
          <Text variant="caption-s" className={styles.description}>
            {description}
          </Text>
        )}
      </Flex>
    </label>
  );
}
