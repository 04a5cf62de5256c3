import type { RemoteSettings } from '#shared/domain/context.ts';
import { printsReceipts } from '#shared/domain/country.ts';
import { type MarkType, PackagingType } from '#shared/domain/goods.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { applicationContextService } from './application-context.ts';
import { Settings } from './settings/settings.ts';

const toCHZPackagingType = {
  [PackagingType.Piece.type]: 'PIECE',
  [PackagingType.OnTap.type]: 'ON_TAP',
  [PackagingType.Weight.type]: 'WEIGHT',
} as const;

/** Whether the store's rules send a code of this kind to the marking system; the first rule of its group decides. */
export function checkMarkForCHZ(markType: MarkType, packagingType: { type: PackagingType['type'] }): boolean {
  const settings = applicationContextService.ac?.remoteSettings;
  if (!settings) return false;
  if (settings.cloud && !settings.master && !settings.sendMarksToChestnyZnakOnCloud) return false;
  const rule = settings.chestnyZnakTrackingRules?.find(({ trackingType }) => trackingType === markType);
  if (!rule) return false;
  return rule.packagingType?.includes(toCHZPackagingType[packagingType.type]) ?? true;
}

/** Whether a code of this kind is checked with the marking system in this run and country. */
export function checkCHZ(markType: MarkType, packagingType: { type: PackagingType['type'] }): boolean {
  return !testEnv.IS_PRERELEASE && Settings.get.rules.isMarkingChecked && checkMarkForCHZ(markType, packagingType);
}

/** The account's online fiscalisation as it was last received; the first sign-in asks before there are settings. */
export const getSavedOnlineFiscalization = (): unknown =>
  (applicationContextService.ac?.remoteSettings as RemoteSettings | undefined)?.onlineFiscalization;

/** Whether marked goods are handled at all. */
export function isMarkingEnabled(): boolean {
  const { isMarkingCompulsory } = Settings.get.rules;
  return isMarkingCompulsory || Boolean(applicationContextService.ac?.remoteSettings.isMarkingEnabled);
}

/** Whether marked goods are sold by their codes alone. Where another register prints the receipt, that one asks for them. */
export const areCodesNeeded = (): boolean => isMarkingEnabled() && printsReceipts(Settings.get.rules);
