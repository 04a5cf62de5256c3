/*
 * Renders a bordered box in the warning colour, with an info icon beside the children. The icon is
 * hidden from screen readers, so they get just the text.
 */
import type { ReactNode } from 'react';
import { Flex } from '../../flex/index.ts';
import { Icon } from '../../icon/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { Box, tokens } from '../styles/index.ts';

/** What went wrong with sending a document. */
export function Alert({ children }: { children: ReactNode }) {
  // `minW: 0` with `overflowWrap: 'anywhere'` breaks a long unbroken string inside the box instead
  // of letting it widen the row.
  return (
    <Box
      data-test="sync-alert-container"
      css={{
        p: [8, 12],
        border: `1px solid ${tokens.color.warning}`,
        borderRadius: tokens.borderRadius.rounded,
        color: tokens.color.warning,
      }}
    >
      <Flex gap={8}>
        <Icon data={Icons.Info} aria-hidden="true" />
        <Box data-test="sync-alert-info" css={{ minW: 0, overflowWrap: 'anywhere' }}>
          {children}
        </Box>
      </Flex>
    </Box>
  );
}
