/*
 * Turns single facts from the checks into texts for display, and into undefined where a fact is
 * unknown. Fixed words go through tables made with word, lists of services through areKnown before
 * any verdict, and dates through inForm. The vendor and type of the register lead to a driver key,
 * which picks the entry for the driver's architecture and helps to tell whether the register is an
 * Atol. The functions keep no state, so they can be called in any order.
 */
import { format, isValid, parseISO } from 'date-fns';
import type { EnvCheckResult, WindowsService } from '#maintenance/env-check/bus.ts';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import type { EsmInfo, OrchestratorData, PiotDiagnosticApp, PiotDiagnosticResult } from './result.ts';

type Key = Parameters<typeof PIoTDiagnosticTxt>[0];
/** Nothing where nobody has told anything. */
export type DiagnosticValue = string | string[] | undefined;

/** The text that a known word stands for. */
const word = (words: Readonly<Record<string, Key>>) => (value: unknown) => {
  // String lets the booleans true and false match the keys of a table. The own-key check keeps
  // inherited names such as toString from passing as known words.
  const key = Object.hasOwn(words, String(value)) ? words[String(value)] : undefined;
  return key && PIoTDiagnosticTxt(key);
};

/**
 * A service that does not exist counts as not running.
 */
const isRunning = ({ exists, status }: WindowsService) => exists && status === 'RUNNING';
/** Windows has told of each of them. */
const areKnown = (services: WindowsService[] | undefined): services is WindowsService[] =>
  services !== undefined && services.length > 0 && services.every(({ exists, status }) => !exists || status);

export function servicesSummary(services: WindowsService[] | undefined): DiagnosticValue {
  // An empty list must stop here, because every is true for it and would report running services.
  // One existing service without a status makes the whole list unknown.
  if (!areKnown(services)) return undefined;
  if (services.every(isRunning)) return PIoTDiagnosticTxt('piot-diagnostic.services-running');
  if (!services.some(isRunning)) return PIoTDiagnosticTxt('piot-diagnostic.services-not-running');
  // Only a mixed list gets here and yields a line per service: esm RUNNING with esp STOPPED gives
  // two lines.
  return services.map((service) => {
    const status = isRunning(service) ? 'piot-diagnostic.service-running' : 'piot-diagnostic.service-not-running';
    return PIoTDiagnosticTxt('piot-diagnostic.named-status', { name: service.name, status: PIoTDiagnosticTxt(status) });
  });
}

export function lmStatusValue(services: WindowsService[] | undefined): DiagnosticValue {
  if (!areKnown(services)) return undefined;
  // Not installed needs all of them missing; if one is missing and the others run, the answer is
  // not running.
  if (!services.some(({ exists }) => exists)) return PIoTDiagnosticTxt('piot-diagnostic.lm-not-installed');
  return PIoTDiagnosticTxt(services.every(isRunning) ? 'piot-diagnostic.lm-running' : 'piot-diagnostic.lm-not-running');
}

type Program = NonNullable<EnvCheckResult['programs']>['esm'];

export function esmAppValue(program: Program | undefined): DiagnosticValue {
  if (!program) return undefined;
  const { installed, pids } = program;
  if (!installed) return PIoTDiagnosticTxt('piot-diagnostic.esm-not-installed');
  // More than one process is reported as a fault of its own, before the plain running or not
  // running.
  if (pids.length > 1) return PIoTDiagnosticTxt('piot-diagnostic.esm-duplicated');
  return PIoTDiagnosticTxt(pids.length === 0 ? 'piot-diagnostic.esm-not-running' : 'piot-diagnostic.esm-running');
}

export function connectionValue(esp: NonNullable<OrchestratorData['status']>['esp']): DiagnosticValue {
  if (!esp) return undefined;
  // Code 0 wins over any error text; a missing code counts as no connection. An error of blanks
  // only is trimmed away and adds no text.
  if (esp.code === 0) return PIoTDiagnosticTxt('piot-diagnostic.connection-established');
  const text = esp.error?.trim();
  if (!text) return PIoTDiagnosticTxt('piot-diagnostic.no-connection');
  return PIoTDiagnosticTxt('piot-diagnostic.no-connection-with-error', { text });
}

export const licenseStatusValue = word({
  true: 'piot-diagnostic.license-active',
  false: 'piot-diagnostic.license-inactive',
});
export const updateValue = word({ true: 'piot-diagnostic.update-available', false: 'piot-diagnostic.no-update' });
const shiftWord = word({ true: 'piot-diagnostic.shift-open', false: 'piot-diagnostic.shift-closed' });
export const shiftValue = (app: PiotDiagnosticApp | undefined) => shiftWord(app?.isShiftOpen);

/**
 * An unavailable check has no word here, so its row stays empty instead of saying no.
 */
const responds = word({ ok: 'piot-diagnostic.yes', error: 'piot-diagnostic.no' });
/** Whether the ESM has answered at all. */
export const respondsValue = (esm: PiotDiagnosticResult['esm']) => responds(esm?.status);

export const esmLmStatusValue = word({
  not_configured: 'piot-diagnostic.lm-state-not-configured',
  initialization: 'piot-diagnostic.lm-state-initialization',
  ready: 'piot-diagnostic.lm-state-ready',
  sync_error: 'piot-diagnostic.lm-state-sync-error',
} satisfies Record<NonNullable<NonNullable<EsmInfo['lm']>['status']>, Key>);

const databaseStatus = word({
  ready: 'piot-diagnostic.lm-db-ready',
  error: 'piot-diagnostic.lm-db-error',
  unregistered: 'piot-diagnostic.lm-db-unregistered',
});
/**
 * The order matters for ready, which both tables know: the database text wins. The word
 * not_configured is found only in the second table, and a word that neither knows is shown as it
 * came.
 */
export const lmDatabaseStatusValue = (status: string | undefined): DiagnosticValue =>
  databaseStatus(status) ?? esmLmStatusValue(status) ?? status;

type Driver = keyof NonNullable<EnvCheckResult['drivers']>;
/**
 * Asked first, by vendor. Partial makes a miss undefined for the compiler, which the fallback to
 * the type relies on.
 */
const DRIVERS_BY_VENDOR: Partial<Record<string, Driver>> = {
  poscenter: 'poscenter',
  atol: 'atol10',
  atol10: 'atol10',
  shtrikh: 'shtrikh',
  shtrikh_kz: 'shtrikh',
};
/**
 * Asked only when the vendor is not in the table above, so vendor shtrikh_kz with type atol still
 * gives shtrikh. The spelling shtrih differs from the vendor's on purpose of the lookup: it is the
 * key for the type.
 */
const DRIVERS_BY_TYPE: Partial<Record<string, Driver>> = { atol: 'atol10', atol10: 'atol10', shtrih: 'shtrikh' };

/** Whose driver the register works with, as the check of the workstation names it. */
export const envVendor = (fr: FiscalRegisterInfo | undefined): Driver | undefined =>
  fr && (DRIVERS_BY_VENDOR[fr.settings.vendor] ?? DRIVERS_BY_TYPE[fr.settings.config.type]);

/**
 * These vendors are not Atol even when their type says so: viki with type atol gets the driver
 * atol10, yet isAtolFr is false.
 */
const NOT_ATOL = ['poscenter', 'shtrikh', 'shtrikh_kz', 'pirit', 'viki'];
export const isAtolFr = (fr: FiscalRegisterInfo | undefined): boolean =>
  fr !== undefined && !NOT_ATOL.includes(fr.settings.vendor) && envVendor(fr) === 'atol10';

const architecture = word({ x64: 'piot-diagnostic.arch-x64', x86: 'piot-diagnostic.arch-x86' });
export function driverArchValue(driver: Driver | undefined, drivers: EnvCheckResult['drivers']): DiagnosticValue {
  const found = driver && drivers?.[driver];
  // Comes before the architecture, so that a missing driver is named as such. An architecture
  // outside the table, such as unknown, gives undefined.
  if (found && !found.exists) return PIoTDiagnosticTxt('piot-diagnostic.driver-not-installed');
  return architecture(found?.arch);
}

export function frPort(fr: FiscalRegisterInfo | undefined): DiagnosticValue {
  const connection = fr?.settings.config.connection as { port?: number | string } | undefined;
  return connection?.port === undefined ? undefined : String(connection.port);
}

const inForm = (form: string) => (value: number | string | null | undefined) => {
  // Numbers and strings made of digits alone are taken as milliseconds since the epoch, anything
  // else as ISO 8601. What does not parse gives undefined, not an exception from format; the
  // output is in local time.
  const isNumber = typeof value === 'number' || /^\d+$/.test(value ?? '');
  const date = isNumber ? new Date(Number(value)) : parseISO(value ?? '');
  return isValid(date) ? format(date, form) : undefined;
};
export const dateValue = inForm('dd.MM.yyyy');
export const dateTimeValue = inForm('dd.MM.yyyy HH:mm');

export function millisecondsValue(duration: number | undefined): DiagnosticValue {
  if (typeof duration !== 'number') return undefined;
  // Only whole seconds above zero are shown as seconds: 3000 gives 3 seconds, while 250, 1500 and
  // 0 stay in milliseconds.
  return duration > 0 && duration % 1000 === 0
    ? PIoTDiagnosticTxt('piot-diagnostic.seconds', { count: duration / 1000 })
    : PIoTDiagnosticTxt('piot-diagnostic.milliseconds', { count: duration });
}

/**
 * An unknown update state is treated like no update and gives the bare version.
 */
export const appVersionValue = (app: PiotDiagnosticApp | undefined): DiagnosticValue =>
  app?.updateAvailable
    ? PIoTDiagnosticTxt('piot-diagnostic.app-version-outdated', { version: app.version })
    : app?.version;
