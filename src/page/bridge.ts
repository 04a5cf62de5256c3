import type * as fiscalCalls from '#fiscal/page/calls.ts';
import type { frdriverTxt } from '#fiscal/page/texts.ts';
import type { isOnTapBeer } from '#shared/domain/goods.ts';
import type { marksService } from '#shared/domain/marks/service.ts';
import type { openExternalUrl } from '#shared/run/registry.ts';
import type { updateAppLanguage } from '#shared/texts/texts.ts';
import type { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import type { showAlert } from '#ui-kit/index.ts';

/** Everything that the sales application reaches of this page, by its global names. */
export type Bridge = {
  marksService: typeof marksService;
  utils: {
    isOnTapBeer: typeof isOnTapBeer;
    isCompatibleWithModernShell: typeof isCompatibleWithModernShell;
    showAlert: typeof showAlert;
    openExternalUrl: typeof openExternalUrl;
  };
  i18n: { updateLanguage: typeof updateAppLanguage; frdriverTxt: typeof frdriverTxt };
  fr: { calls: typeof fiscalCalls };
};
