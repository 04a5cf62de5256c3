/*
 * Opens three popups from a shell page and learns what became of them from reports that the popups
 * send to a local HTTP server. The server collects the reports in `told`, and the test waits on
 * that list. The shell has to be up, with its index page loaded, before the test calls into it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startShell } from '#shell/node/shell.ts';
import { findBrowser } from '../../scripts/browser.mjs';

// Without a driver of the tests in the browser: one that joins it lets go whatever waits there.
const folder = mkdtempSync(join(tmpdir(), 'popups-'));
const told: string[] = [];
/**
 * Any path gets the same page. Its report joins an array with commas, so `/chat` with the title
 * `named` and no opener arrives as `/told/chat,named,alone`.
 */
const foreign = createServer(({ url = '' }, answer) => {
  if (url.startsWith('/told')) told.push(decodeURIComponent(url));
  answer.setHeader('content-type', 'text/html').end(`<script>
    if (opener) opener.location = 'about:blank';
    addEventListener('load', () => fetch('/told' + [location.pathname, document.title, opener ? 'opener' : 'alone']));
    addEventListener('pagehide', () => navigator.sendBeacon('/told' + location.pathname + ',closed'));
  </script>`);
});
let opened: Awaited<ReturnType<typeof startShell>>;

beforeAll(async () => {
  await new Promise<void>((resolve) => foreign.listen(0, '127.0.0.1', resolve));
  writeFileSync(join(folder, 'index.html'), '<title>index</title>');
  opened = await startShell({
    browser: { path: findBrowser()!, profile: join(folder, 'browser'), isHeadless: true },
    pages: { folder },
    main: {},
    async routePopup(url) {
      await opened.main.bounds();
      if (url.endsWith('/refused')) return { action: 'deny' };
      // Its listener has to run before the page's own `load` listener, or the report would go out
      // with an empty title.
      const startScript = 'addEventListener("load", () => { document.title = "named"; })';
      return { action: 'allow', options: url.endsWith('/chat') ? { startScript } : {} };
    },
  });
  // Listens before `load` is called, so the event cannot slip by.
  const loaded = new Promise<void>((resolve) => opened.main.once('loaded', resolve));
  opened.main.load('index.html');
  await loaded;
});
afterAll(async () => {
  await opened.shell.close();
  foreign.closeAllConnections();
  foreign.close();
  rmSync(folder, { recursive: true, force: true });
});

it('a page goes on, whatever becomes of the windows that it opens', async () => {
  const { port } = foreign.address() as AddressInfo;
  const open = 'function (url) { return String(open(url)); }';
  const addressOf = (path: string) => `http://127.0.0.1:${port}/${path}`;
  for (const path of ['refused', 'chat', 'plain']) await opened.main.call(open, addressOf(path));
  // Two reports for three windows: the refused one never loads a page that could report.
  await vi.waitFor(() => expect(told).toHaveLength(2), { timeout: 20_000 });
  // Sorted because the two popups may report in either order. The plain one has no title, hence
  // its two commas in a row.
  expect(told.sort()).toEqual(['/told/chat,named,alone', '/told/plain,,alone']);
  opened.main.closePopup(addressOf('chat'));
  await vi.waitFor(() => expect(told).toContain('/told/chat,closed'), { timeout: 20_000 });
  expect(await opened.main.call('function () { return document.title; }')).toBe('index');
});
