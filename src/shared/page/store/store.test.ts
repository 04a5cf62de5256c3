/*
 * Checks the app store through its public functions: late slices, reducers and middleware, then
 * the settings slices up to sign-out. The tests share one store, and what they register stays in
 * it, so each name is used for one purpose.
 */
import { createSlice, type Middleware } from '@reduxjs/toolkit';
import { expect, it } from 'vitest';
import { createLocalSettings, type RemoteSettings } from '#shared/domain/context.ts';
import { DEFAULT_LOCAL_SETTINGS } from '#shared/domain/local-settings.fixture.ts';
import { logout } from './logout.ts';
import { localSettingsSlice, remoteSettingsSlice, updateLocalSettings, updateRemoteSettings } from './settings.ts';
import { appStore, injectReducer, registerAppMiddleware, registerSlice } from './store.ts';

it('gives a slice that comes late its state at once, and keeps the first of two under one name', () => {
  // `void` keeps the reducer from returning a number: Immer forbids changing the draft and
  // returning another value at once.
  const late = createSlice({
    name: 'late',
    initialState: { count: 1 },
    reducers: { add: (state) => void state.count++ },
    selectors: { count: (state) => state.count },
  });
  const { selectors, actions } = registerSlice(late);
  // The state is there before any action of the slice has been dispatched.
  expect(appStore.getState()).toHaveProperty('late', { count: 1 });
  const seen: string[] = [];
  const watch: Middleware = () => (next) => (action) => {
    seen.push((action as { type: string }).type);
    return next(action);
  };
  registerAppMiddleware(watch);
  // Registering the same middleware again adds nothing, or `seen` would hold the action twice.
  registerAppMiddleware(watch);
  appStore.dispatch(actions.add());
  expect(selectors.count(appStore.getState())).toBe(2);
  expect(seen).toEqual(['late/add']);

  injectReducer('plain', () => 'first');
  // The name is taken, so this reducer is ignored and the state stays "first".
  injectReducer('plain', () => 'second');
  expect(appStore.getState()).toHaveProperty('plain', 'first');
});

it('mirrors the settings until sign-out', () => {
  const { isConnectedFr } = localSettingsSlice.selectors;
  const { storeName } = remoteSettingsSlice.selectors;
  const fr = { settings: { vendor: 'atol', config: { type: 'atol' } } };
  updateLocalSettings(createLocalSettings({ ...DEFAULT_LOCAL_SETTINGS, fr }));
  expect(isConnectedFr(appStore.getState())).toBe(true);
  // Connecting and then disconnecting shows that the merge doesn't hold on to the old `fr`.
  updateLocalSettings(DEFAULT_LOCAL_SETTINGS);
  expect(isConnectedFr(appStore.getState())).toBe(false);

  const storeInfo = { storeName: 'Лавка', organisation: { payerVat: true } };
  updateRemoteSettings({ deviceSettings: { frRequired: true }, storeInfo });
  // Carries no `storeInfo`, so the name from the record before must survive; only `logout` removes
  // it.
  appStore.dispatch(remoteSettingsSlice.actions.setRemoteSettings({ cloud: true } satisfies Partial<RemoteSettings>));
  expect(storeName(appStore.getState())).toBe('Лавка');
  appStore.dispatch(logout());
  expect(storeName(appStore.getState())).toBeUndefined();
  expect(appStore.getState()).toMatchObject({ localSettings: {}, remoteSettings: {} });
});
