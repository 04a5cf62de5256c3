import { askCashier } from '../../ask-cashier.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';

/** A new shop learns at its first sale what is missing, and where to connect it. */
export async function offerRegister(openPage: PageProps['openPage']) {
  const isWished = await askCashier({
    title: coreTxt('register.missing-title'),
    text: coreTxt('register.missing-text'),
    yes: coreTxt('register.connect'),
    no: coreTxt('register.later'),
    usual: 'yes',
  });
  if (isWished) openSettings(openPage, 'fiscal-register');
}
