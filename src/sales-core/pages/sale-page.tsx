import { library } from '../library.ts';
import type { PageProps } from './page-props.ts';

const { BurgerMenu, Flex, Text } = library.components.kit;

export function SalePage({ hasAlerts, showMainMenu }: PageProps) {
  return (
    <Flex gap={16} alignItems="center" p={16}>
      <BurgerMenu hasAlerts={hasAlerts} onClick={showMainMenu} />
      <Text variant="header3">{library.components.menu.mainMenuTxt('main-menu.sale-page-title')}</Text>
    </Flex>
  );
}
