import { createTxt } from './texts.ts';

/** The texts of the sign-in that its form doesn't show. */
export const authTxt = createTxt({
  ru: { 'login-ui.document-title': 'Касса Вармео' },
  uz: { 'login-ui.document-title': 'Varmeo kassasi' },
});
