/*
 * Lays out a title, an optional description and the screen's own content in a column up to 800
 * pixels wide.
 */
import type { ReactNode } from 'react';
import { Text } from '../../legacy/primitives/index.ts';
import { Box, tokens } from '../../legacy/styles/index.ts';

/**
 * `dataAttr` marks the title, not the frame. An empty description leaves out its paragraph
 * together with the margin.
 */
type Props = { title: ReactNode; description?: ReactNode; dataAttr?: string; children?: ReactNode };

/** The frame of one settings screen. */
export function SettingsView({ title, description, dataAttr = '', children }: Props) {
  return (
    <Box id="settings" css={{ w: 800, maxW: '100%' }}>
      <Text as="h4" variant="settingsTitle" data-test={dataAttr} css={{ m: [0, 0, 16] }}>
        {title}
      </Text>
      {description && (
        <Text as="p" variant="textRegular" css={{ m: [0, 0, 24], color: tokens.color.textSecondary }}>
          {description}
        </Text>
      )}
      {children}
    </Box>
  );
}
