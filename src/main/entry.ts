import { dirname, join } from 'node:path';
import { logger } from '#shared/logger/logger.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { pageFacts } from '#shared/run/main/page-facts.ts';
import { registry } from '#shared/run/registry.ts';
import { startShell } from '#shell/node/shell.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { persistDataBus } from './data-files.ts';
import { serialPortsBus } from './serial-ports.ts';
import { settingsBus } from './settings.ts';

registry.appPath = dirname(import.meta.dirname);
writeLogToFile();
for (const bus of [persistDataBus, settingsBus, serialPortsBus]) bus.register();
const window = await startShell({
  browser: findBrowser()!,
  profile: join(registry.userdataPath, 'browser'),
  isHeadless: true,
  pages: { folder: join(registry.appPath, 'pages') },
  startScript: `globalThis.processFacts = ${JSON.stringify(pageFacts())}`,
});
window.on('console', (kind, text) => logger.info(`${kind} ${text}`));
await window.load('index.html');
