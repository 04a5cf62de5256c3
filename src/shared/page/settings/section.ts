import type { FunctionComponent } from 'react';
import type { RemoteSettings } from '#shared/domain/context.ts';
import type { CountryRules } from '#shared/domain/country.ts';

/** By what a section of the settings page decides whether this shop needs it. */
type SettingsFacts = {
  rules: CountryRules;
  /** The cashier may choose the language. */
  isTranslated: boolean;
  remoteSettings: RemoteSettings;
};

/** One section of the settings page, brought by its own room. Its view stands in a `SettingsView`. */
export type SettingsSection<Props = object> = {
  id: string;
  title(): string;
  isShown?(facts: SettingsFacts): boolean;
  View: FunctionComponent<Props>;
};
