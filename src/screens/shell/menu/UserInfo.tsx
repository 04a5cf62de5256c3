/*
 * Shows who is signed in at which store: the last name with the initial of the first name, then
 * the user id and the store name, each cut off with an ellipsis. An empty first name leaves out
 * the initial and its dot.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, Icon, Text } from '#ui-kit/index.ts';
import { useStoreInfo } from '../store-info.ts';

export function UserInfo() {
  const { lastName, firstName, authUid, storeName } = useStoreInfo();
  return (
    <Flex gap={12} alignItems="center" data-test="user-info">
      <Icon data={Icons.User} size={32} />
      <Flex direction="column" minWidth={0}>
        <Text variant="body-m" ellipsis>
          {`${lastName} ${firstName ? `${firstName[0]}.` : ''}`}
        </Text>
        <Text variant="caption-s" ellipsis>
          {authUid}
        </Text>
        <Text variant="caption-s" ellipsis title={storeName}>
          {storeName}
        </Text>
      </Flex>
    </Flex>
  );
}
