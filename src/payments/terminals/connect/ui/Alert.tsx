/*
 * Shows a search's message under an icon that sets a failure apart from a search that merely found
 * nothing. The alert role lets screen readers announce it without moving the focus.
 */
import { Flex, Text } from '#ui-kit/index.ts';
import { Icon } from '#ui-kit/legacy/primitives/index.ts';
import type { PinpadStatus } from '../store.ts';

/** Why the last search has found no terminal. */
export function Alert({ status, classNameText }: { status: PinpadStatus; classNameText?: string }) {
  return (
    <Flex direction="column" alignItems="center" gap={16} role="alert">
      <Icon name={status.type === 'Error' ? 'warning' : 'search'} />
      <Text variant="body-l" align="center" className={classNameText}>
        {status.message}
      </Text>
    </Flex>
  );
}
