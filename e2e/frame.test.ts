import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { joinBrowser, type Register, startRegister } from './register.ts';

/** The processes of the register's browser of one kind. */
async function processes({ windows }: Pick<Register, 'windows'>, type: 'browser' | 'renderer'): Promise<number[]> {
  const session = await windows.browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return processInfo.filter((process) => process.type === type).map(({ id }) => id);
}

const patiently = { timeout: 20_000, interval: 20 };

function isAlive(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

it('brings a page back whose process was killed, and tells it once', async () => {
  const register = await startRegister();
  const crashes = () => register.log().filter(({ message }) => message === 'Страница кассы перезагружена после сбоя');
  let { windows } = register;
  for (const times of [1, 2]) {
    for (const pid of await processes({ windows }, 'renderer')) process.kill(pid, 'SIGKILL');
    await vi.waitFor(() => expect(crashes()).toHaveLength(times), patiently);
    windows = await joinBrowser(join(register.userData, 'browser'));
    await windows.pages()[0]!.getByText('Проверьте последнюю продажу').waitFor();
  }
  expect(crashes()).toHaveLength(2);
  expect(register.log().filter(({ message }) => message === 'Render process gone')).toHaveLength(2);
  expect(await register.stop()).toEqual([0, null]);
});

it('leaves nothing running when it is killed, and starts again at once', async () => {
  const register = await startRegister();
  await register.page.evaluate(() => localStorage.setItem('kept', 'yes'));
  // The browser writes its storage down a moment later.
  await pause(1000);
  const [browser] = await processes(register, 'browser');
  await register.kill();
  const again = await startRegister({ folder: register.folder });
  await vi.waitFor(() => expect(isAlive(browser!)).toBe(false), patiently);
  expect(await again.page.evaluate(() => localStorage.getItem('kept'))).toBe('yes');
  await again.stop();
});

it('runs once in a folder: a second start shows the first window and ends', async () => {
  const register = await startRegister();
  const failure = await startRegister({ folder: register.folder }).catch(String);
  expect(failure).toContain('Касса уже работает');
  expect(await register.page.evaluate(() => document.title)).toBe('Касса Вармео');
  await register.stop();
});

it('starts with a settings file that was cut in half, and keeps that file', async () => {
  const register = await startRegister({ settings: { country: 'kz', apiHostname: 'service.example' } });
  await register.stop();
  const file = join(register.userData, 'web-retail-settings.json');
  const half = readFileSync(file, 'utf8').slice(0, 20);
  writeFileSync(file, half);
  const again = await startRegister({ folder: register.folder });
  await vi.waitFor(() => {
    const kept = readdirSync(register.userData).filter((name) => name.startsWith('web-retail-settings.broken'));
    expect(kept.map((name) => readFileSync(join(register.userData, name), 'utf8'))).toEqual([half]);
  }, patiently);
  await again.stop();
});

it('opens the help-desk chat in a window that knows the cashier and nothing of the register', async () => {
  const chat = createServer((_, answer) => {
    answer.setHeader('content-type', 'text/html; charset=utf-8').end(`<script>
      const told = [];
      addEventListener('message', ({ data, origin }) => told.push([data, origin === location.origin]));
    </script>`);
  });
  await new Promise<void>((resolve) => chat.listen(0, '127.0.0.1', resolve));
  const chatHost = `http://127.0.0.1:${(chat.address() as AddressInfo).port}`;
  const register = await startRegister({ settings: { chatHost } });
  const [window] = await Promise.all([
    register.windows.waitForEvent('page', (page) => page.url().startsWith(chatHost)),
    register.page.evaluate((host) => {
      Object.assign(globalThis, { chat: open(`${host}/ru/omnichannel/chat/?name=Анна`) });
    }, chatHost),
  ]);
  await window.waitForFunction('told.length > 0');
  expect(await window.evaluate('[told, document.title, "shellSend" in window]')).toEqual([
    [[{ type: 'init', payload: { name: 'Анна', email: null } }, true]],
    'Поддержка Вармео',
    false,
  ]);
  await window.evaluate('opener.location = location.href');
  await pause(500);
  expect(await register.page.evaluate(() => 'chat' in globalThis)).toBe(true);
  await Promise.all([
    window.waitForEvent('close'),
    register.page.evaluate(() => (globalThis as unknown as { chat: Window }).chat.close()),
  ]);
  await register.stop();
  chat.close();
});
