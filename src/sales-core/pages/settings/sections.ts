import { scalesSection } from '#devices/scales/settings/index.ts';
import { customerDisplaysSection } from '#devices/second-display/settings/index.ts';
import { markingSection } from '#marking/settings-section.tsx';
import { applicationSection } from '#screens/shell/settings/index.ts';
import { fiscalRegisterSection } from './fiscal-register.tsx';
import { languageSection } from './language.tsx';
import { pinpadSection } from './pinpad.tsx';
import type { Section } from './section.ts';
import { synchronisationSection } from './synchronisation.tsx';

/** In the order of the page's list. */
export const SECTIONS: readonly Section[] = [
  applicationSection,
  fiscalRegisterSection,
  pinpadSection,
  scalesSection,
  customerDisplaysSection,
  markingSection,
  languageSection,
  synchronisationSection,
];
