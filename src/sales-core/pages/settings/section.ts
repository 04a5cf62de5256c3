import type { SettingsSection } from '#shared/page/settings/section.ts';
import type { Workstation } from '../../session/workstation.ts';

/** A section of the settings page that may need what belongs to the sign-in. */
export type Section = SettingsSection<{ workstation: Workstation }>;
