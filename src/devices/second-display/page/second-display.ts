/*
 * Creates the page's shared objects for the second display and ties them together. The settings
 * store gets its displays, its saved settings and the client that drives the window; the shell's
 * events then make it look at the displays again.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { displays } from '#shell/page/displays.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { DeviceSettingsDao } from '../../settings-dao.ts';
import { SECOND_DISPLAY_BUS_CHANNEL } from '../bus.ts';
import { SecondDisplayClient } from './client.ts';
import { AppDisplaysClient, AppDisplaysClientMock } from './displays.ts';
import { type SecondDisplaySettings, SecondDisplaySettingsStore } from './settings-store.ts';

export const appDisplaysClientMock = new AppDisplaysClientMock();

const secondDisplayBusClient = createBusClient(SECOND_DISPLAY_BUS_CHANNEL, createWindowTransport());
/**
 * The context service acts as the client's host and is read whenever a window has loaded, not
 * here.
 */
export const secondDisplayClient = new SecondDisplayClient(applicationContextService, secondDisplayBusClient);

/**
 * In a UI test the displays come from the exported mock, so a test can switch the display off
 * through the same object.
 */
export const secondDisplaySettingsStore = new SecondDisplaySettingsStore(
  testEnv.IS_UI_TEST ? appDisplaysClientMock : new AppDisplaysClient(),
  new DeviceSettingsDao<SecondDisplaySettings>(dbBusClient, 'second_display_settings'),
  secondDisplayClient,
);

/**
 * The arrow keeps `this` bound to the store and the event's arguments away from the method.
 */
const refreshDisplays = () => secondDisplaySettingsStore.refreshDisplays();
displays.on('display-added', refreshDisplays);
displays.on('display-removed', refreshDisplays);
