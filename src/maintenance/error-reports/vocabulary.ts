// Every word that may stand in a report. What is no closed list is a shape so narrow that no name, phone or code fits it.

/** Tells whether a text is one of its words. */
export type Words = { test(text: string): boolean };

const wordsOf = (known: readonly string[]): Words => ({ test: (text) => known.includes(text) });

const HEX = '[0-9a-f]';
/** Installation ids: random ones alone. */
export const UUID = new RegExp(`^${HEX}{8}-${HEX}{4}-4${HEX}{3}-[89ab]${HEX}{3}-${HEX}{12}$`);
export const CORRELATION_ID = new RegExp(`^${HEX}{8}(-${HEX}{4}){3}-${HEX}{12}$`);

/** The area of the register that an operation belongs to. */
export const AREA_BY_OPERATION: Readonly<Record<string, string>> = {
  auth: 'auth',
  sync: 'sync',
  fiscal_print: 'fr',
  fiscal_command: 'fr',
  fr_command: 'fr',
  driver_setup: 'fr',
  validation: 'sale',
  assortment_create: 'sale',
  prepayment_validate: 'sale',
  deferred_open: 'sale',
  request_cancel: 'network',
  telemetry: 'telemetry',
};
export const AREA_BY_SYSTEM: Readonly<Record<string, string>> = {
  'pos-api': 'pos_api',
  atol: 'fr',
  pirit: 'fr',
  viki: 'fr',
};

export const OPERATION = wordsOf([...Object.keys(AREA_BY_OPERATION), 'unknown']);

const higher: { screens: readonly string[]; commands: readonly string[] } = { screens: [], commands: [] };
/** Names that belong to higher rooms, which hand them in as their process starts. */
export const teachNames = (names: Partial<typeof higher>) => void Object.assign(higher, names);
export const SCREEN: Words = { test: (text) => higher.screens.includes(text) };
export const COMMAND: Words = { test: (text) => higher.commands.includes(text) };

/** "АТОЛ 25Ф", "Viki Print 57 Ф": a maker and a short number, too short for a phone. */
export const FR_MODEL =
  /^(атол|atol|пирит|pirit|вики|viki)( ?(принт|print))?([ -]?(\d{1,3}[фf]?|[фf]|plus|mini)){0,3}$/i;
/** Four parts of up to five digits. */
export const VERSION = /^v?\d{1,5}(\.\d{1,5}){0,3}$/;

export const DEVICES = ['fr', 'pinpad', 'scales', 'qr-display', 'second-display', 'scanner'];
export const DEVICE_STATES = ['connecting', 'connected', 'disconnected', 'error'];
export const FR_VENDORS = [
  'atol',
  'atol10',
  'pirit',
  'shtrikh',
  'shtrikh_kz',
  'viki',
  'poscenter',
  'test',
  'testFFD_1_2',
];
export const COUNTRIES = ['ru', 'kz', 'uz'];

export const POLICY_SYSTEMS = Object.keys(AREA_BY_SYSTEM);
export const HTTP_BREADCRUMBS = ['http', 'shell.net', 'fetch', 'xhr'];
export const BREADCRUMB_CATEGORIES = [
  'ui.click',
  'navigation',
  ...HTTP_BREADCRUMBS,
  'error-policy',
  'app.screen',
  'app.device',
  'app.operation',
];
export const PROCESS_TYPES = [
  'browser',
  'main',
  'renderer',
  'worker',
  'utility',
  'Utility',
  'GPU',
  'gpu-process',
  'Zygote',
  'zygote',
  'Sandbox helper',
  'Pepper Plugin',
  'PPAPI Plugin',
  'Unknown',
];
export const EXIT_REASONS = [
  'abnormal-exit',
  'killed',
  'crashed',
  'oom',
  'launch-failed',
  'integrity-failure',
  'memory-eviction',
  'clean-exit',
];
/** Systems, and what the register itself runs on. */
export const RUNTIMES = [
  'Windows',
  'macOS',
  'Linux',
  'Darwin',
  'Android',
  'iOS',
  'shell',
  'node',
  'Node.js',
  'V8',
  'Chrome',
  'Chromium',
];
