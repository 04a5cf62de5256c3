import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { COUNTRIES, type CountryRules } from '#shared/domain/country.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import { claimFolder } from '#shell/node/one-at-a-time.ts';
import { passSignal } from '../scripts/pass-signal.mjs';
import * as certificate from './device-certificate.ts';
import { startEposModule } from './epos/module.ts';
import { startKaspi } from './kaspi/terminal.ts';
import { startLocalModule } from './marking/local-module.ts';
import { MarkedCodes } from './marking/marked-codes.ts';
import { startTrueApi } from './marking/true-api.ts';
import { now } from './service/list.ts';
import { startService } from './service/service.ts';
import { ACCOUNTS } from './service/sessions.ts';
import { startTerminal } from './unitodi/terminal.ts';
import { startVikiService } from './viki/service.ts';

const root = join(import.meta.dirname, '..');
const SETTINGS = 'web-retail-settings.json';
/** The same at each start: what the register has kept names them. */
const PORTS = { service: 47_800, marking: 47_801, localModule: 47_803, epos: 47_804 };
/** Those of the real services, where a search looks first: one that runs here stays as it is. */
const USUAL_PORTS = { terminal: 40_101, viki: 8088 };
const SPARE_TERMINAL_PORT = 47_802;
/** Its port is always the same. */
const KASPI_ADDRESS = '127.0.0.2';

/** What the workstation has of its own in its settings. */
function ownSettings(): Partial<RetailSettings> {
  const files = [join(root, 'dist', SETTINGS), join(getUserdataPath(), SETTINGS)].map((path) => {
    try {
      return JSON.parse(readFileSync(path, 'utf8'));
    } catch {
      // Missing, or cut in half: the register sets such a file aside.
      return {};
    }
  });
  return Object.assign({}, ...files);
}

/** True when a register runs in this user's folder already; it shows its window then. */
async function isRunning() {
  mkdirSync(getUserdataPath(), { recursive: true });
  const claim = await claimFolder(getUserdataPath(), () => {});
  claim?.release();
  return !claim;
}

/** Starts the terminal that the country's shops have; answers how the register is connected to it from the start. */
async function startCardTerminal({ terminals }: CountryRules) {
  if (terminals.includes('kaspi')) {
    const { ipAddress } = await startKaspi(certificate, KASPI_ADDRESS);
    console.log(`A Kaspi terminal can be connected in the settings: ${ipAddress}`);
  }
  if (!terminals.includes('unitodi')) return undefined;
  const { connection } = await startTerminal({ port: USUAL_PORTS.terminal }).catch(() =>
    startTerminal({ port: SPARE_TERMINAL_PORT }),
  );
  return { filename: 'unitodi', vendor: 'unitodi', connection, device: { connection } };
}

/** Starts what prints receipts where the country's shops connect a register; answers the file of the test register's paper. */
async function startRegisters({ registers }: CountryRules, paper: string) {
  if (registers.length === 0) return undefined;
  const viki = await startVikiService(USUAL_PORTS.viki).catch((failure: Error) => failure);
  console.log(`A test register is connected. Its receipts: ${paper}
${viki instanceof Error ? `No Viki printer: ${viki.message}` : 'A Viki printer can be connected in the settings.'}`);
  return paper;
}

/** Starts the world around the register; answers the settings with which the register finds it. */
async function startWorld({ country = 'ru' }: Partial<RetailSettings>): Promise<string> {
  const markedCodes = new MarkedCodes();
  const service = await startService({ port: PORTS.service, markedCodes, country });
  const epos = country === 'uz' ? await startEposModule({ port: PORTS.epos }) : undefined;
  const marking = await startTrueApi(markedCodes, { port: PORTS.marking });
  const localModule = await startLocalModule(markedCodes, PORTS.localModule);
  for (const { settings } of service.shop.stores) {
    settings.localModuleSettings = { url: localModule.url, auth: btoa(localModule.control.login) };
  }
  // Another register is always at work in the last store.
  service.shop.stores.at(-1)!.state = {
    get lastCheckMoment() {
      return now(5 * 60_000);
    },
  };
  const rules = COUNTRIES[country];
  const pinpad = await startCardTerminal(rules);
  const [account] = ACCOUNTS;
  const folder = join(getUserdataPath(), 'demonstration');
  console.log(`A sample shop and the marking system run beside this register.
Sign in as "${account!.username}" with the password "${account!.password}".`);
  const paper = await startRegisters(rules, join(folder, 'receipts.txt'));
  const settings: Partial<RetailSettings> = {
    apiHostname: service.host,
    chatHost: service.url,
    testRegisterPaper: paper,
    markingHostListUrl: marking.url,
    markingHostListDevUrl: marking.url,
    sampleDevices: {
      pinpad,
      scales: { vendor: 'test-driver', port: 'test-port' },
    },
    ...epos?.settings,
    sampleSignIn: { username: account!.username, password: account!.password },
  };
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, SETTINGS), JSON.stringify(settings, null, 2));
  return join(folder, SETTINGS);
}

const args = process.argv.slice(2);
const own = ownSettings();
if (own.apiHostname === undefined && !(await isRunning())) {
  try {
    args.push(`--settings=${await startWorld(own)}`);
  } catch (failure) {
    console.error(`The sample shop has not started: ${(failure as Error).message}`);
    process.exit(1);
  }
}

let register: ChildProcess;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => passSignal(register, signal));
for (let isWanted = true; isWanted; ) {
  register = spawn(process.execPath, [join(root, 'dist/main/entry.js'), ...args], {
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    windowsHide: true,
  });
  isWanted = false;
  // It asks to be started again, beside the same shop.
  register.on('message', () => {
    isWanted = true;
  });
  const [[status]] = await Promise.all([once(register, 'exit'), once(register, 'disconnect')]);
  process.exitCode = status ?? 1;
}
process.exit();
