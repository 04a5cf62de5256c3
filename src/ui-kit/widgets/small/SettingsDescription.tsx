/*
 * Renders its children as secondary-coloured settings text; `dataAttr` becomes the `data-test`
 * attribute, an empty string when the caller gives none.
 */
import type { ReactNode } from 'react';
import { Text } from '../../legacy/primitives/index.ts';
import { tokens } from '../../legacy/styles/index.ts';

export function SettingsDescription({ dataAttr = '', children }: { dataAttr?: string; children?: ReactNode }) {
  return (
    <Text variant="settingsDescription" data-test={dataAttr} css={{ color: tokens.color.textSecondary }}>
      {children}
    </Text>
  );
}
