import { afterEach, expect, test } from 'vitest';
import type { ApplicationContext, RemoteSettings } from '#shared/domain/context.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { applicationContextService } from './application-context.ts';
import { checkCHZ, isMarkingEnabled } from './check-rules.ts';
import { applySettings, createRetailSettings } from './settings/settings.ts';

afterEach(() => {
  applicationContextService.ac = undefined;
  applySettings(createRetailSettings());
});

const signIn = (remoteSettings: Partial<RemoteSettings>) => {
  applicationContextService.ac = { remoteSettings } as ApplicationContext;
};

test.each<[string, Partial<RemoteSettings>, boolean]>([
  ['no rule', { isMarkingEnabled: true }, false],
  ['a rule for every packaging', { chestnyZnakTrackingRules: [{ trackingType: 'MILK' }] }, true],
  [
    'the first rule of the group',
    { chestnyZnakTrackingRules: [{ trackingType: 'MILK', packagingType: ['PIECE'] }, { trackingType: 'MILK' }] },
    false,
  ],
  ['an empty packaging list', { chestnyZnakTrackingRules: [{ trackingType: 'MILK', packagingType: [] }] }, false],
  ['a second register of a cloud store', { cloud: true, chestnyZnakTrackingRules: [{ trackingType: 'MILK' }] }, false],
  [
    'the same, when it sends its codes too',
    { cloud: true, sendMarksToChestnyZnakOnCloud: true, chestnyZnakTrackingRules: [{ trackingType: 'MILK' }] },
    true,
  ],
])('weighed milk goes to the marking system by %s', (_name, settings, isChecked) => {
  signIn(settings);
  expect(checkCHZ('MILK', PackagingType.Weight)).toBe(isChecked);
  applySettings(createRetailSettings({ country: 'kz' }));
  expect(checkCHZ('MILK', PackagingType.Weight)).toBe(false);
});

test('marked goods are handled by the store’s setting, elsewhere always', () => {
  expect(isMarkingEnabled()).toBe(false);
  signIn({ isMarkingEnabled: true });
  expect(isMarkingEnabled()).toBe(true);
  signIn({});
  applySettings(createRetailSettings({ country: 'uz' }));
  expect(isMarkingEnabled()).toBe(true);
});
