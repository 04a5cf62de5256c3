import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { Button } from '../../button/index.ts';
import { WindowBody, WindowFooter, WindowHeader } from '../../modal/WindowParts.tsx';
import { Text } from '../../text/index.ts';
import styles from './Dialogs.module.css';
import { OlderFrame } from './OlderFrame.tsx';

type Props = {
  id: string;
  title: string;
  onClose?: () => void;
  /** The way back, in the header. */
  actionButton?: ReactNode;
  /** The cross. */
  closeButton?: ReactNode;
  /** Stands under the title: an amount, the product. */
  headerBlock?: ReactNode;
  /** The confirming button, when there is one. */
  textButton?: ReactNode;
  onConfirm?: () => void;
  confirmIsDisabled?: boolean;
  confirmDataTest?: string;
  /** Stands beside the confirming button. */
  besideButton?: ReactNode;
  closeByOutsideClick?: boolean;
  /** Takes the whole width, or height, unless `width` or `height` says otherwise. */
  fullWidth?: boolean;
  fullHeight?: boolean;
  width?: CSSProperties['width'];
  height?: CSSProperties['height'];
  /** The content brings its own header and spacing. */
  hideHeader?: boolean;
  'data-test'?: string;
  children?: ReactNode;
};

export function Lightbox(props: Props) {
  const { id, title, textButton, onConfirm, hideHeader } = props;
  const size = {
    width: props.width ?? (props.fullWidth ? '100%' : undefined),
    height: props.height ?? (props.fullHeight ? '100%' : undefined),
  };
  return (
    <OlderFrame
      id={id}
      data-test={props['data-test']}
      aria-label={title || undefined}
      style={size}
      onClose={props.onClose}
      closeByOutsideClick={props.closeByOutsideClick}
    >
      {!hideHeader && (
        <WindowHeader back={props.actionButton} close={props.closeButton}>
          <Text variant="header2">{title}</Text>
          {props.headerBlock}
        </WindowHeader>
      )}
      <WindowBody className={clsx(styles.body, hideHeader && styles.bare)}>{props.children}</WindowBody>
      {textButton && onConfirm && (
        <WindowFooter>
          <Button
            size="medium"
            fullWidth
            disabled={props.confirmIsDisabled}
            testId={props.confirmDataTest}
            onClick={() => onConfirm()}
          >
            {textButton}
          </Button>
          {props.besideButton}
        </WindowFooter>
      )}
    </OlderFrame>
  );
}
