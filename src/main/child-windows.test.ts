import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { BusApi } from '#bus/contract.ts';
import { secondDisplayHandlers } from '#devices/second-display/main/relay.ts';
import { logger } from '#shared/logger/logger.ts';
import { registry } from '#shared/run/registry.ts';
import { routeWindow } from './child-windows.ts';

const appPath = mkdtempSync(join(tmpdir(), 'app-'));
beforeAll(() => {
  registry.appPath = appPath;
  writeFileSync(join(appPath, 'help-desk-chat.js'), 'init()');
});
afterAll(() => rmSync(appPath, { recursive: true }));

const facts = {
  ownOrigin: 'https://register.invalid',
  chatHost: 'https://chat.example/',
  parent: { left: 0, top: 0, width: 1280, height: 800 },
};
const options = (address: string, chatHost = facts.chatHost) => {
  const route = routeWindow(address, { ...facts, chatHost });
  return route.action === 'allow' ? (route.options ?? 'plain') : 'denied';
};

it('gives each opened window what its address has a right to', () => {
  const chat = '/ru/omnichannel/chat/second-display.html';
  expect(options(`https://chat.example${chat}?name=A`)).toEqual({
    place: { left: 746, top: 136, width: 522, height: 652 },
    startScript: 'init()',
  });
  expect(options('https://register.invalid/second-display.html')).toEqual({
    channels: ['second-display'],
    isFullScreen: true,
  });
  expect(options(`https://other.example${chat}`)).toBe('plain');
  expect(options(`https://chat.example${chat}`, 'chat.example')).toBe('plain');
  for (const address of ['file:///etc/passwd', 'javascript:1', '']) expect(options(address)).toBe('denied');
});

it('fails a call for the customer display that came without its value', () => {
  const sent: string[] = [];
  const context: BusApi = {
    logger,
    broadcast: (choose) => {
      sent.push(...choose([{ title: 'Второй дисплей' }, { title: 'Касса Вармео' }]).map(({ title }) => title));
    },
  };
  secondDisplayHandlers.setQrPayEnabled(false, context);
  expect(sent).toEqual(['Второй дисплей']);
  const misplaced = secondDisplayHandlers.setStep as unknown as (context: BusApi) => void;
  expect(() => misplaced(context)).toThrow();
});
