/*
 * Offers the choice of language as a settings section and hands it to `changeLanguage`, which
 * refuses while a payment runs or the receipt holds goods, and otherwise restarts the register.
 */
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { SelectLanguage, SettingsView } from '#ui-kit/widgets/settings/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { changeLanguage } from './change-language.ts';
import type { Section } from './section.ts';

function LanguageSettings({ workstation }: { workstation: Workstation }) {
  // No choice is kept here: the selected language is read anew at each render.
  return (
    <SettingsView title={settingsTxt('language-settings.title')}>
      <SelectLanguage
        language={getCurrentAppLanguage()}
        onChange={(language) => changeLanguage(workstation, language)}
      />
    </SettingsView>
  );
}

export const languageSection: Section = {
  id: 'language',
  title: () => settingsTxt('language-settings.title'),
  // The translation flag alone decides whether the section is listed.
  isShown: ({ isTranslated }) => isTranslated,
  View: LanguageSettings,
};
