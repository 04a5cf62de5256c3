/*
 * Lays out a rounded warning strip with the message at the left and an optional action at the
 * right end. The `status` role has screen readers announce it without interrupting.
 */
import type { CSSProperties, ReactNode } from 'react';
import { Text } from '../primitives/index.ts';
import { Box, styled, tokens } from '../styles/index.ts';

const StyledBox = styled(Box, {
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  g: 16,
  boxSizing: 'border-box',
  w: '100%',
  minH: 48,
  p: [4, 16],
  borderRadius: tokens.borderRadius.rounded,
  background: tokens.errorHeader.background,
  color: tokens.errorHeader.textColor,
});

type Props = { text: ReactNode; testId?: string; style?: CSSProperties; actionButton?: ReactNode };

/** A warning about the whole receipt, with what can be done about it. */
export function ErrorHeader({ text, testId = 'error-header', style, actionButton }: Props) {
  // `minW: 0` lets a long message shrink within the row instead of pushing the action out.
  return (
    <StyledBox role="status" data-test={testId} style={style}>
      <Text variant="navigationTitle" css={{ minW: 0, textAlign: 'left' }}>
        {text}
      </Text>
      {actionButton}
    </StyledBox>
  );
}
