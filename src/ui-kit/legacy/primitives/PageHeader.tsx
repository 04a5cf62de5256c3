import { BurgerMenu } from '../../burger-menu/index.ts';
import { Flex } from './Flex.ts';
import { Text } from './Text.ts';

type Props = { title: string; hasAlerts?: unknown; onMenuClick: () => void };

export function PageHeader({ title, hasAlerts, onMenuClick }: Props) {
  return (
    <Flex as="header" align="center" css={{ g: 12, p: [8, 16] }}>
      <BurgerMenu hasAlerts={Boolean(hasAlerts)} onClick={() => onMenuClick()} />
      {/* The room of the menu button on the other side keeps the title in the middle. */}
      <Text variant="navigationTitle" data-test="screen-title" css={{ flex: 1, mr: 52, textAlign: 'center' }}>
        {title}
      </Text>
    </Flex>
  );
}
