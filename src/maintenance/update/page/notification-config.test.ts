import { expect, it, vi } from 'vitest';
import type { NotificationConfig } from '../../notifications/page/config.ts';
import { createNotificationConfigClient } from '../../notifications/page/config-client.ts';
import { prepareNotificationConfig } from './notification-config.ts';

it.each([
  ['4.350', '4.352', undefined, undefined],
  ['4.350', '4.349', undefined, undefined],
  ['4.350', '4.353', 'info', undefined],
  ['4.350', '4.354.7', 'error', undefined],
  ['4.350', '5.0', 'error', undefined],
  ['4.350', '4.355', undefined, '=4.350.0'],
  ['4.350', '4.400', undefined, '=4.350.0'],
])('%s hears of %s: a notice %s, a block %s', (current, newest, notice, block) => {
  const { notifications, forceUpdate } = prepareNotificationConfig(current, newest);
  expect([notifications[0]?.type, forceUpdate.blockedVersions[0]?.versions]).toEqual([notice, block]);
});

it('lifts no block of the service by what the register finds out, nor by a file that can not be read', async () => {
  const blocked = { versions: '=4.350.0', countries: ['ru'], blockReason: '' };
  const remote: NotificationConfig = { notifications: [], forceUpdate: { blockedVersions: [blocked] } };
  const load = vi.fn(async () => JSON.stringify(remote));
  const told: NotificationConfig[] = [];
  const client = createNotificationConfigClient({
    load,
    prepareLocal: () => prepareNotificationConfig('4.350', '4.353'),
    notify: (config) => void told.push(config),
    getInterval: () => 60_000,
  });
  await client.initConfigPolling();
  load.mockResolvedValue('<html>');
  await client.initConfigPolling();
  client.stopPolling();
  expect(told).toHaveLength(2);
  for (const { notifications, forceUpdate } of told) {
    expect(notifications.map(({ type }) => type)).toEqual(['info']);
    expect(forceUpdate.blockedVersions).toEqual([blocked]);
  }
});
