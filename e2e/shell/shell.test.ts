/*
 * Drives a real headless browser and checks from inside its pages the bus, the request function,
 * keys, reloads, message boxes, menus and displays, and printing beside them. Calls of the probe
 * reach the handlers registered here, which answer themselves or pass the value on to a worker
 * thread or a child process. Two local servers play the hosts outside the shell. The scenarios
 * share one shell and one main page, so they depend on their order and on the state in which the
 * one before leaves the page.
 */
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createBus, createBusClient } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { createUtilityProcessTransport, startWorkerProcess } from '#bus/main/worker-process.ts';
import { createWorkerTransport } from '#bus/main/worker-thread.ts';
import { ECHO_CHANNEL } from '#bus/worker/echo.fixture.ts';
import { serveWebRequests } from '#shell/node/http.ts';
import { serveMenu } from '#shell/node/menu.ts';
import { showMessageBox } from '#shell/node/message-box.ts';
import { printToPdf } from '#shell/node/pdf.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { cert, key } from '../../stand-ins/device-certificate.ts';
import { openShell } from './open-shell.ts';
import { PROBE_CHANNEL } from './operations.ts';
import type { Probe } from './probe.ts';

declare const probe: Probe;

const echoWorker = import.meta.resolve('#bus/worker/echo.fixture.ts');
/**
 * Code given to `eval` runs as a plain script, so it loads modules through `import()`. The comma
 * runs `register()` before the second import, without which the thread could not read a TypeScript
 * file.
 */
const thread = new Worker(
  `import('tsx/esm/api').then(({ register }) => (register(), import(${JSON.stringify(echoWorker)})))`,
  { eval: true },
);
const child = startWorkerProcess(fileURLToPath(echoWorker), [], ['--import', 'tsx']);
const threadClient = createBusClient(ECHO_CHANNEL, createWorkerTransport(thread));
const processClient = createBusClient(ECHO_CHANNEL, createUtilityProcessTransport(child));

createBus(
  PROBE_CHANNEL,
  {
    // The last argument is the context, the others are the values of the call. `echo(1)` therefore
    // answers `[[1], 'object']`, where the second part shows that the context brought a logger.
    echo: (...args) => [args.slice(0, -1), typeof (args.at(-1) as { logger?: unknown })?.logger],
    inThread: (value) => threadClient.echo(value, 0),
    inProcess: (value) => processClient.echo(value, 0),
    fail(message) {
      throw new RangeError(message);
    },
    // The call itself succeeds and gives back a function, so the failure comes only when the
    // answer has to be sent.
    unsendable: () => () => {},
    tellAll: (value) => emitToAllWindows('told', PROBE_CHANNEL, value),
    // Nothing to do on this side: the event goes from `emitToAllWindows` to the listeners in the
    // pages.
    told() {},
  },
  createWindowTransport(),
).register();

/**
 * 120,000 characters, and 220,000 bytes in UTF-8, since each Cyrillic letter takes two. A cut at a
 * byte count can thus fall inside a letter.
 */
const LONG_TEXT = 'товар '.repeat(20_000);

/** A server that is none of ours: a page, and answers of every kind. */
const foreign = createServer((request, answer) => {
  const path = request.url ?? '';
  // Leaves the request open, so that only an abort or a timeout on the page's side can end it.
  if (path === '/never') return;
  if (path === '/none') return answer.writeHead(204).end();
  if (path === '/refused') return answer.writeHead(418, 'Teapot', { 'x-kind': 'tea' }).end('{"error":"чай"}');
  if (path === '/long') return answer.setHeader('content-type', 'application/json').end(JSON.stringify(LONG_TEXT));
  if (path === '/back') {
    // Method and connection go back as headers, since an answer to HEAD carries no body to put
    // them in.
    answer.writeHead(200, { 'x-method': request.method, 'x-kind': request.headers.connection });
    return request.pipe(answer);
  }
  answer.setHeader('content-type', 'text/html; charset=utf-8').end('<title>other</title>');
});
const device = createSecureServer({ key, cert }, (_, answer) => answer.end('устройство'));
serveWebRequests();
serveMenu();

let opened: Awaited<ReturnType<typeof openShell>>;
let foreignAddress: string;
let deviceAddress: string;

const listen = (server: Server) =>
  new Promise<string>((resolve) => {
    // Port 0 lets the system choose a free one. The address ends with a slash, so the tests append
    // paths without one, such as `back`.
    server.listen(0, '127.0.0.1', () => resolve(`127.0.0.1:${(server.address() as { port: number }).port}/`));
  });

beforeAll(async () => {
  foreignAddress = `http://${await listen(foreign)}`;
  deviceAddress = `https://${await listen(device)}`;
  // Every popup may open, but only `other.html` is given the probe's channel. The foreign page
  // gets an empty list.
  opened = await openShell((url) => ({
    action: 'allow',
    options: { channels: url.endsWith('other.html') ? [PROBE_CHANNEL] : [] },
  }));
});

afterAll(async () => {
  await opened.close();
  // `close` only stops new connections; those still open would live on without this.
  foreign.closeAllConnections();
  foreign.close();
  device.close();
  await thread.terminate();
  child.kill();
});

describe('a page calls', () => {
  it.each(['echo', 'inThread', 'inProcess'] as const)('%s with values that arrive as they were', async (operation) => {
    const changed = await opened.page.evaluate(async (name) => {
      // Each sign takes two UTF-16 units, so pairs start at even offsets before the `x` and at odd
      // ones after it, from 60,001 on. A cut at an odd offset splits a pair in the first half, one
      // at an even offset in the second.
      const pairs = '😀'.repeat(30_000);
      // Wherever a long text is cut, one cut goes through a pair.
      const list = [undefined, null, Number.NaN, `${pairs}x${pairs}`];
      const value = { absent: undefined, none: null, list, $: 'text', ключ: 1.5 };
      // The index wraps at 256, so the bytes run from 0 to 255 again and again and each possible
      // value occurs.
      const bytes = Uint8Array.from({ length: 100_000 }, (_, index) => index);
      const answer = await probe.client[name]({ value, bytes });
      // `echo` wraps its answer as `[[values], type]`, so the value lies at `[0][0]`; the other
      // two give it back bare.
      const back = (name === 'echo' ? (answer as unknown[][])[0]![0] : answer) as { value: object; bytes: Uint8Array };
      // Compares inside the page, so that the driver's own serialising has no part in the result.
      // `Object.is` lets NaN equal NaN, and the joined keys must agree in order too, so `absent:
      // undefined` has to arrive as a key and may not be dropped.
      const same = (a: unknown, b: unknown): boolean =>
        Object.is(a, b) ||
        (typeof a === 'object' &&
          typeof b === 'object' &&
          !!a &&
          !!b &&
          Object.keys(a).join() === Object.keys(b).join() &&
          Object.entries(a).every(([key, part]) => same(part, (b as Record<string, unknown>)[key])));
      return { value: same(value, back.value), bytes: back.bytes instanceof Uint8Array && same(bytes, back.bytes) };
    }, operation);
    expect(changed).toEqual({ value: true, bytes: true });
  });

  it('without a value, or with one that is absent, and the context comes first', async () => {
    const answers = await opened.page.evaluate(() =>
      Promise.all([probe.client.echo(), probe.client.echo(undefined), probe.client.echo(undefined, undefined)]),
    );
    // A lone `undefined` counts as no value at all, while two of them arrive as two.
    expect(answers).toEqual([
      [[], 'object'],
      [[], 'object'],
      [[undefined, undefined], 'object'],
    ]);
  });

  it('and hears of each failure by its own message', async () => {
    const messages = await opened.page.evaluate(async () => {
      const misspelt = probe.client as unknown as { ecko(): Promise<void> };
      // Four places to fail: the handler throws, its answer cannot be sent, no handler has the
      // name, and an argument cannot be sent. The same text bears `TypeError:` for the answer but
      // not for the argument.
      const calls = [
        probe.client.fail('нет бумаги'),
        probe.client.unsendable(),
        misspelt.ecko(),
        probe.client.echo(() => 1),
      ];
      // A call that succeeds by mistake shows up as `answered` instead of vanishing from the list.
      return (await Promise.allSettled(calls)).map((call) =>
        call.status === 'rejected' ? call.reason.message : 'answered',
      );
    });
    expect(messages).toEqual([
      'RangeError: нет бумаги',
      'TypeError: A function cannot leave its process',
      "No handler registered for 'probeBus:ecko'",
      'A function cannot leave its process',
    ]);
  });
});

it('tells an event to two windows of ours, and to no foreign one', async () => {
  const { page, windows } = opened;
  // Both waits begin before the page opens anything, as the list is evaluated in order; a popup
  // that opened sooner could be missed.
  const [other, stranger] = await Promise.all([
    windows.waitForEvent('page', (popup) => popup.url().endsWith('other.html')),
    windows.waitForEvent('page', (popup) => popup.url().startsWith('http:')),
    page.evaluate((address) => {
      open('other.html');
      open(address);
    }, foreignAddress),
  ]);
  // A page puts `probe` on its global object after it has begun to listen, so from here on the
  // event cannot come too early for the popup.
  await other.waitForFunction(() => 'probe' in globalThis);
  await page.evaluate(() => probe.client.tellAll('новость'));
  const heard = () => probe.heard;
  await other.waitForFunction(() => probe.heard.length > 0);
  expect([await page.evaluate(heard), await other.evaluate(heard)]).toEqual([[['новость']], [['новость']]]);
  expect(await stranger.evaluate(() => [window.opener, 'shellSend' in window, 'probe' in window])).toEqual([
    null,
    false,
    false,
  ]);
  // The channel lets this popup hear events, yet its calls find no handler: those were registered
  // for the main window's transport.
  await expect(other.evaluate(() => probe.client.echo(1))).rejects.toThrow('No handler registered');
});

describe('the request function', () => {
  it('answers like the one of the browser', async () => {
    const answers = await opened.page.evaluate(async (address) => {
      const read = async (path: string, init?: RequestInit) => {
        const answer = await probe.fetch(address + path, init);
        const { status, statusText, ok, headers } = answer;
        // A body can be read only once, so the size is taken from a clone. It counts bytes:
        // `привет` has 6 letters and 12 bytes.
        const size = (await answer.clone().blob()).size;
        return {
          status,
          statusText,
          ok,
          kind: headers.get('x-kind'),
          method: headers.get('x-method'),
          size,
          text: await answer.text(),
        };
      };
      return [
        await read('back', { method: 'POST', body: 'привет', headers: { Connection: 'close' } }),
        await read('back', { method: 'HEAD' }),
        await read('none'),
        await read('refused'),
      ];
    }, foreignAddress);
    const empty = { statusText: 'OK', ok: true, kind: null, size: 0, text: '' };
    expect(answers).toEqual([
      { ...empty, status: 200, method: 'POST', kind: 'close', size: 12, text: 'привет' },
      { ...empty, status: 200, method: 'HEAD', kind: 'close' },
      { ...empty, status: 204, statusText: 'No Content', method: null },
      {
        ...empty,
        status: 418,
        statusText: 'Teapot',
        ok: false,
        method: null,
        kind: 'tea',
        size: 18,
        text: '{"error":"чай"}',
      },
    ]);
  });

  it('brings a long text whole', async () => {
    const read = async (address: string) => (await probe.fetch(address)).json();
    // Compared here and not by the matcher, so a failure prints `false` and not two texts of
    // 120,000 characters.
    expect((await opened.page.evaluate(read, `${foreignAddress}long`)) === LONG_TEXT).toBe(true);
  });

  it('fails each time in the kind of the failure', async () => {
    const failures = await opened.page.evaluate(async (address) => {
      const control = new AbortController();
      setTimeout(() => control.abort(), 50);
      const calls = [
        probe.fetch(`${address}never`, { signal: control.signal }),
        probe.fetch(`${address}never`, { signal: AbortSignal.timeout(50) }),
        probe.fetch('http://127.0.0.1:2/'),
      ];
      const settled = await Promise.allSettled(calls);
      return settled.map(
        (call) => call.status === 'rejected' && [call.reason.name, call.reason.message, call.reason.code],
      );
    }, foreignAddress);
    // 20 and 23 are the codes that a DOMException of these names carries. A refused connection is
    // a TypeError as in the browser, but with the system's own code added.
    expect(failures).toEqual([
      ['AbortError', expect.any(String), 20],
      ['TimeoutError', expect.any(String), 23],
      ['TypeError', 'Failed to fetch', 'ECONNREFUSED'],
    ]);
  });

  it('reaches a device of this machine whose certificate nobody vouches for', async () => {
    const read = async (address: string) => (await probe.fetch(address)).text();
    expect(await opened.page.evaluate(read, deviceAddress)).toBe('устройство');
  });
});

it('leaves no key to the browser, and every key to the screens', async () => {
  const { page } = opened;
  await page.evaluate(() => {
    const seen: string[] = [];
    Object.assign(globalThis, { seen });
    document.addEventListener('keydown', (event) => {
      // Even a screen that keeps the key to itself must not bring the browser's print dialog back.
      if (event.code === 'KeyP') event.stopPropagation();
      // Told when every listener has had the key.
      setTimeout(() => seen.push(`${event.code} ${event.defaultPrevented}`));
    });
  });
  for (const key of ['F5', 'Control+F5', 'Control+f', 'Control+p', 'a', 'Control+a']) await page.keyboard.press(key);
  await page.waitForTimeout(50);
  const keys = await page.evaluate(() => (globalThis as unknown as { seen: string[] }).seen);
  // Control reports a key of its own in each combination, which the filter drops. What is left
  // shows reload, find and print withheld from the browser, while plain and Control+A keep their
  // default.
  expect(keys.filter((key) => !key.startsWith('Control'))).toEqual([
    ...['F5 true', 'F5 true', 'KeyF true', 'KeyP true'],
    ...['KeyA false', 'KeyA false'],
  ]);
});

it('keeps its page when something else would load another', async () => {
  const { page, main } = opened;
  // A mark that lives only as long as this document: any real navigation or reload would wipe it
  // out.
  await page.evaluate(() => Object.assign(globalThis, { receipt: 'open' }));
  for (const leave of [
    () => page.reload(),
    () => page.goBack(),
    () => page.goto(foreignAddress),
    () => page.evaluate(() => location.reload()),
    () => page.evaluate((address) => location.assign(address), foreignAddress),
  ]) {
    // A blocked navigation may reject or not. Only the mark tells whether the page stayed.
    await leave().catch(() => {});
    expect(await page.evaluate(() => 'receipt' in globalThis)).toBe(true);
  }
  const popup = page.context().waitForEvent('page');
  await page.evaluate(() => void open('other.html'));
  // Waits for the close before the reload starts, since the popup goes together with the page that
  // opened it.
  const closed = (await popup).waitForEvent('close');
  main.reload();
  await page.waitForFunction(() => 'probe' in globalThis && !('receipt' in globalThis));
  // Nobody holds its handle any more.
  await closed;
});

it('asks over the page', async () => {
  const { page, main } = opened;
  const box = {
    title: 'Обновление',
    message: 'Готова версия 5',
    buttons: ['Установить', 'Позже'],
    defaultId: 0,
    cancelId: 1,
  };
  const answers = [];
  for (const key of ['Enter', 'Escape']) {
    const answer = showMessageBox(main, box);
    await page.getByRole('dialog', { name: 'Обновление' }).waitFor();
    // Meant for what stood there before.
    await page.keyboard.press('Enter');
    // The early Enter must not answer the box. If it did, the second round would end with 0 and
    // not with 1, the answer to Escape.
    await page.waitForTimeout(700);
    await page.keyboard.press(key);
    answers.push(await answer);
  }
  const unanswered = showMessageBox(main, box);
  await page.getByRole('dialog').waitFor();
  // The next scenario types into the new page.
  const loaded = once(main, 'loaded');
  main.reload();
  // Enter takes `defaultId`, Escape takes `cancelId`, and a box whose page is reloaded under it
  // also ends with `cancelId`.
  expect([...answers, await unanswered]).toEqual([0, 1, 1]);
  await loaded;
});

it('shows its menus when Alt is pressed alone, and does what they say in the field that had the focus', async () => {
  const { page, main } = opened;
  const field = page.getByRole('textbox');
  const menus = page.getByRole('dialog', { name: 'Menu' });
  // One whole trip through the menus: Alt opens them, the keys move, Enter chooses. It ends only
  // when they are gone, so the next Alt opens them afresh.
  const choose = async (...keys: string[]) => {
    for (const key of ['Alt', ...keys, 'Enter']) await page.keyboard.press(key);
    await menus.waitFor({ state: 'detached' });
  };
  await field.fill('чай');
  // Alt together with another key belongs to that key and opens nothing.
  for (const key of ['Alt+Shift', 'Alt+1']) await page.keyboard.press(key);
  expect(await menus.count()).toBe(0);
  await choose('ArrowUp');
  await choose('ArrowDown', 'ArrowDown');
  await expect.poll(() => field.inputValue()).toBe('');
  // Enter without moving takes the item that is offered first, which brings back the text that the
  // two choices before have emptied.
  await choose();
  await expect.poll(() => field.inputValue()).toBe('чай');

  await choose('ArrowRight', 'ArrowUp');
  await expect.poll(async () => (await main.bounds()).windowState).toBe('fullscreen');
  // The same item leads back, so the window is normal again for what follows.
  await choose('ArrowRight', 'ArrowUp');
  await expect.poll(async () => (await main.bounds()).windowState).toBe('normal');
  await choose('ArrowRight');
  // The page is replaced meanwhile and reading the field may fail. The old text stands in for such
  // a failure, so the poll goes on until the new page shows an empty field.
  await expect.poll(() => field.inputValue().catch(() => 'чай')).toBe('');
});

it('prints a document as sheets, or on one strip of tape', async () => {
  const picture = '<svg viewBox="0 0 1 1" style="display:block;width:90%"></svg>';
  const address = `data:text/html;charset=utf-8,${encodeURIComponent(picture.repeat(9))}`;
  const [sheets, tape] = await Promise.all(
    [undefined, 80].map((tapeWidth) => printToPdf(findBrowser()!, address, { tapeWidth })),
  );
  // Reads the number of pages from the PDF's page tree. Latin-1 maps each byte to one character,
  // so binary parts do no harm; without a match the result is NaN and the comparison fails.
  const pages = ({ data }: { data: Buffer }) => Number(/\/Count (\d+)/.exec(data.toString('latin1'))?.[1]);
  expect([pages(sheets!), sheets!.height, pages(tape!)]).toEqual([8, 297, 1]);
  // Nine squares, each nine tenths of the width within the page's own margins.
  expect(tape!.height).toBeGreaterThan(9 * 0.9 * 75);
});

it('knows the displays of the moment', async () => {
  const { page, windows } = opened;
  const screens = await windows.newCDPSession(page);
  const change = (method: string, params: object) =>
    (screens.send as (method: string, params: object) => Promise<{ screenInfo: { id: string } }>)(method, params);
  const listed = (count: number) =>
    page.waitForFunction((expected) => probe.displays.getAllDisplays().length === expected, count);
  // Listens before the first change. The list starts empty, because the page has been reloaded
  // since the last `tellAll`.
  await page.evaluate(() => {
    for (const event of ['display-added', 'display-removed'] as const) {
      probe.displays.on(event, ({ bounds }) => probe.heard.push([event, bounds.x]));
    }
  });
  const bounds = { left: 2000, top: 0, width: 1024, height: 600 };
  const { screenInfo } = await change('Emulation.addScreen', bounds);
  await listed(2);
  await change('Emulation.removeScreen', { screenId: screenInfo.id });
  await listed(1);
  // A display that is gone is still told with the bounds it had, 2000 from the left.
  expect(await page.evaluate(() => probe.heard)).toEqual([
    ['display-added', 2000],
    ['display-removed', 2000],
  ]);
});
