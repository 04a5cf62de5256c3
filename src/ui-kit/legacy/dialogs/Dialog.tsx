/*
 * Builds a two-button window on Lightbox, with a header of its own in place of Lightbox's. The
 * cross, the cancel button and a press outside end in onCancel, while the confirming button runs
 * onOk. Nothing here hides the window: it counts as open while it is rendered, so the caller has
 * to stop rendering it.
 */
import type { ReactNode } from 'react';
import { Button } from '../../button/index.ts';
import { Flex, IconButton, Text } from '../primitives/index.ts';
import { Box } from '../styles/index.ts';
import { Lightbox } from './Lightbox.tsx';

type Props = {
  title: string;
  /** Anything but "secondary" is a dangerous action. */
  variant?: 'secondary' | 'danger';
  /**
   * The content of a button, not a button: it is placed inside a Button made here, so a button
   * element would end up nested.
   */
  okButton: ReactNode;
  cancelButton: ReactNode;
  onOk: () => void;
  onCancel: () => void;
  children?: ReactNode;
};

export function Dialog({ title, variant = 'secondary', okButton, cancelButton, onOk, onCancel, children }: Props) {
  // In Lightbox an explicit size wins over fullWidth and fullHeight, so the window is 640 wide and
  // as high as its content.
  return (
    <Lightbox
      id="dialog"
      title=""
      closeByOutsideClick
      fullHeight
      fullWidth
      hideHeader
      width={640}
      height="auto"
      onClose={onCancel}
    >
      <Flex direction="column" backgroundColor="transparent" css={{ p: 56, g: 20 }}>
        <Flex justify="between" align="center" backgroundColor="transparent">
          <Text variant="lightboxTitle" data-test="title-modal">
            {title}
          </Text>
          <IconButton icon="close" onClick={() => onCancel()} />
        </Flex>
        <Box css={{ maxW: 468 }}>{children}</Box>
        <Flex justify="end" backgroundColor="transparent" css={{ g: 16 }}>
          <Button testId="dialog-cancel" tabIndex={0} view="secondary" onClick={() => onCancel()}>
            {cancelButton}
          </Button>
          <Button
            testId="dialog-confirm"
            tabIndex={1}
            view={variant === 'secondary' ? 'primary' : 'primary-danger'}
            onClick={() => onOk()}
          >
            {okButton}
          </Button>
        </Flex>
      </Flex>
    </Lightbox>
  );
}
