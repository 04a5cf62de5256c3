import * as fiscalCalls from '#fiscal/page/calls.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import { showAlert } from '#ui-kit/index.ts';
import type { Bridge } from './bridge.ts';

/** What this page hands to the sales application. */
export const bridge: Bridge = {
  marksService,
  utils: { isOnTapBeer, isCompatibleWithModernShell, showAlert, openExternalUrl },
  i18n: { updateLanguage: updateAppLanguage, frdriverTxt },
  fr: { calls: fiscalCalls },
};
