/*
 * Shows a connected register's details as rows of name and value, with a button that lets the
 * register go where the caller provides a way to do so.
 */
import type { ReactNode } from 'react';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { Flex, Text, WorkButton } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';

export type FRSettingsProps = {
  title: ReactNode;
  description?: ReactNode;
  /** A register that hangs lets go only after a while. */
  onDisconnect?: () => Promise<unknown>;
  children?: ReactNode;
};

type FRPropertyProps = {
  name: string;
  value?: string;
  /** An empty value reads as unknown. */
  showUnknownValue?: boolean;
};

function FRProperty({ name, value, showUnknownValue = true }: FRPropertyProps) {
  // A missing value, an empty one and spaces alone read as unknown. With `showUnknownValue` off
  // the value is shown as given, and a missing one leaves the name standing by itself.
  const shown = showUnknownValue ? value?.trim() || settingsTxt('fr-settings.unknown-property-value') : value;
  return (
    <Flex gap={4}>
      <Text variant="caption-s" color="var(--color-text-secondary)">
        {name}
      </Text>
      <Text variant="caption-s">{shown}</Text>
    </Flex>
  );
}

/** The settings of a connected fiscal register: a frame around rows of `FRSettings.FRProperty`. */
export function FRSettings({ title, description, onDisconnect, children }: FRSettingsProps) {
  return (
    <SettingsView title={title} description={description} dataAttr="fr-settings">
      <Flex direction="column" gap={24} alignItems="start">
        <Flex direction="column" gap={8}>
          {children}
        </Flex>
        {onDisconnect && (
          <WorkButton view="secondary-danger" testId="fr-settings-disconnect" onClick={onDisconnect}>
            {settingsTxt('fr-settings.disconnect')}
          </WorkButton>
        )}
      </Flex>
    </SettingsView>
  );
}
// `FRProperty` is not exported by itself, so callers reach it through the frame and need a single
// import.
FRSettings.FRProperty = FRProperty;
