// Measures calls of the bus against the raw channel below them, as a production build runs them; prints the ratios.
Object.assign(globalThis, { BUILD_ENV_NAME: 'production' });
const { createBus } = await import('#bus/core.ts');
const { createWindowTransport } = await import('#bus/main/window.ts');
const { openShell } = await import('./open-shell.ts');
const { PROBE_CHANNEL } = await import('./operations.ts');

const nothing = () => {};
const handlers = {
  inThread: nothing,
  inProcess: nothing,
  fail: nothing,
  unsendable: nothing,
  tellAll: nothing,
  told: nothing,
};
createBus(PROBE_CHANNEL, { ...handlers, echo: (...args: unknown[]) => args[0] }, createWindowTransport()).register();

const { main, page, close } = await openShell(() => ({ action: 'deny' }));
main.onText('echo', (text) => main.sendText('echo', text));
console.log(JSON.stringify(await page.evaluate('probe.compareCalls()')));
await close();
process.exit();

export {};
