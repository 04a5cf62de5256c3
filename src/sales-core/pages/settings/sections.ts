import { customerDisplaysSection, scalesSection } from '#page/bridge/devices.ts';
import { applicationSection, markingSection } from '#page/bridge/shell-screens.ts';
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
