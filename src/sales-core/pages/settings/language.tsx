import { restart } from '#shared/run/registry.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { type AppLanguage, getCurrentAppLanguage, updateAppLanguage } from '#shared/texts/texts.ts';
import { SelectLanguage, SettingsView } from '#ui-kit/widgets/settings/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { refuseWhilePaying } from '../../till/refuse-while-paying.ts';
import type { Section } from './section.ts';

function LanguageSettings({ workstation }: { workstation: Workstation }) {
  function change(language: AppLanguage) {
    try {
      refuseWhilePaying();
      const { positions } = workstation.getDesk().receipt.getState();
      if (positions.length > 0) throw new Error(settingsTxt('language-settings.open-receipt'));
      updateAppLanguage(language);
      restart();
    } catch (failure) {
      tellCashier(failure);
    }
  }
  return (
    <SettingsView title={settingsTxt('language-settings.title')}>
      <SelectLanguage language={getCurrentAppLanguage()} onChange={change} />
    </SettingsView>
  );
}

export const languageSection: Section = {
  id: 'language',
  title: () => settingsTxt('language-settings.title'),
  isShown: ({ isTranslated }) => isTranslated,
  View: LanguageSettings,
};
