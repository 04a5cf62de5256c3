import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { Button } from '../../button/index.ts';
import { Text } from '../../text/index.ts';
import styles from './Dialogs.module.css';
import { OlderFrame } from './OlderFrame.tsx';

type Props = {
  id: string;
  title: string;
  onClose?: () => void;
  /** The way back or out, in the header. */
  actionButton?: ReactNode;
  /** Stands under the title: an amount, the product. */
  headerBlock?: ReactNode;
  /** The confirming button, when there is one. */
  textButton?: ReactNode;
  onConfirm?: () => void;
  confirmIsDisabled?: boolean;
  confirmDataTest?: string;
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
    width: props.width ?? (props.fullWidth ? '100%' : 640),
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
        <div className={styles.header}>
          <div className={styles.side}>{props.actionButton}</div>
          <div className={styles.heading}>
            <Text variant="header1">{title}</Text>
            {props.headerBlock}
          </div>
        </div>
      )}
      <div className={clsx(styles.body, hideHeader && styles.bare)}>{props.children}</div>
      {textButton && onConfirm && (
        <div className={styles.footer}>
          <Button
            size="big"
            fullWidth
            disabled={props.confirmIsDisabled}
            testId={props.confirmDataTest}
            onClick={() => onConfirm()}
          >
            {textButton}
          </Button>
        </div>
      )}
    </OlderFrame>
  );
}
