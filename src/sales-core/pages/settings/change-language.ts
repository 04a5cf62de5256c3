import { restart } from '#shared/run/registry.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { type AppLanguage, updateAppLanguage } from '#shared/texts/texts.ts';
import type { Workstation } from '../../session/workstation.ts';
import { Refusal, tellCashier } from '../../tell-cashier.ts';
import { refuseWhilePaying } from '../../till/refuse-while-paying.ts';

/** Where it is noted that the cashier knows of the other language. */
export const LANGUAGE_KNOWN = 'uz-language-hint-closed';

/** Starts the register anew in another language, unless somebody is being served. */
export function changeLanguage({ getDesk }: Pick<Workstation, 'getDesk'>, language: AppLanguage) {
  try {
    refuseWhilePaying();
    const { positions } = getDesk().receipt.getState();
    // Whoever wants the other language may not read this one.
    if (positions.length > 0) throw new Refusal(settingsTxt('language-settings.open-receipt', {}, language));
    localStorage.setItem(LANGUAGE_KNOWN, '');
    updateAppLanguage(language);
    restart();
  } catch (failure) {
    tellCashier(failure);
  }
}
