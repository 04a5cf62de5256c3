/*
 * Shows a spinner with the search text, in a status region that screen readers can announce.
 */
import { Flex, Loader, Text } from '#ui-kit/index.ts';
import { pinpadTxt } from '../texts.ts';

export const ConnectionLoading = () => (
  <Flex direction="column" alignItems="center" gap={16} role="status">
    <Loader />
    <Text>{pinpadTxt('connection-loading.search-text')}</Text>
  </Flex>
);
