/*
 * Lays an icon and a subtitle in one centred row; `outerCss` is spread after the gap of 8, so a
 * caller's own `g` replaces it.
 */
import type { ReactNode } from 'react';
import { Flex, Icon, type LegacyIconName, Text } from '../../legacy/primitives/index.ts';
import type { Style } from '../../legacy/styles/index.ts';

type Props = { iconName: LegacyIconName; outerCss?: Style; children: ReactNode };

export function TextWithIcon({ iconName, outerCss, children }: Props) {
  return (
    <Flex align="center" backgroundColor="transparent" css={{ g: 8, ...outerCss }}>
      <Icon name={iconName} />
      <Text variant="settingsSubTitle">{children}</Text>
    </Flex>
  );
}
