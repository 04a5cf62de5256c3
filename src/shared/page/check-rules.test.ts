/*
 * Pins down how the country's rules and the signed-in store's remote settings together decide
 * whether marked goods are handled, need their codes and have them checked with the marking
 * system. The functions under test take neither as an argument but read a context and settings
 * held module-wide. So a case sets these up before it asks, and both are put back after every
 * test.
 */
import { afterEach, expect, test } from 'vitest';
import type { ApplicationContext, RemoteSettings } from '#shared/domain/context.ts';
import type { Country } from '#shared/domain/country.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import { applicationContextService } from './application-context.ts';
import { areCodesNeeded, checkCHZ, isMarkingEnabled } from './check-rules.ts';
import { applySettings, createRetailSettings, Settings } from './settings/settings.ts';

afterEach(() => {
  applicationContextService.ac = undefined;
  applySettings(createRetailSettings());
});

/**
 * Only remoteSettings is filled, since the rules tested here read nothing else of the context.
 */
const signIn = (remoteSettings: Partial<RemoteSettings>) => {
  applicationContextService.ac = { remoteSettings } as ApplicationContext;
};

// The first matching rule settles it: with PIECE alone in its list, weighed goods get false,
// though a later MILK rule has no list. A missing list admits every packaging, an empty one none.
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
  // The remote settings stay as they were, so a row that gave true just now turns false by the
  // country's rules alone.
  applySettings(createRetailSettings({ country: 'kz' }));
  expect(checkCHZ('MILK', PackagingType.Weight)).toBe(false);
});

test.each<[string, Partial<RetailSettings>, Country, boolean]>([
  ['by the service', { region: 'kz' }, 'kz', false],
  ['by the service, where no receipt is printed', { region: 'kg' }, 'kg', false],
  ['by the service, with a fiscal module', { region: 'uz' }, 'uz', true],
  ['by the settings, whatever the service says', { country: 'kz', region: 'ru' }, 'kz', false],
  ['as one that the register doesn’t know', { region: 'by' }, 'ru', true],
])('a country named %s decides whether marked goods need their codes', (_, settings, country, needsCodes) => {
  signIn({ isMarkingEnabled: true });
  applySettings(createRetailSettings(settings));
  expect([Settings.get.shopCountry, areCodesNeeded()]).toEqual([country, needsCodes]);
});

test('marked goods are handled by the store’s setting, elsewhere always', () => {
  expect(isMarkingEnabled()).toBe(false);
  signIn({ isMarkingEnabled: true });
  expect(isMarkingEnabled()).toBe(true);
  // An empty sign-in takes the store's flag away, so the true below comes from
  // isMarkingCompulsory.
  signIn({});
  applySettings(createRetailSettings({ country: 'uz' }));
  expect(isMarkingEnabled()).toBe(true);
});
