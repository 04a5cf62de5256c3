/*
 * Builds the labelled rows of the diagnostic, grouped in sections, from a result, the register and
 * the app. SECTIONS is a table in which each row has a text key, a function that reads its value
 * from Facts and a condition for showing it. piotDiagnosticResultToView unwraps the checks into
 * one Facts object, drops the rows whose condition fails, then fills in labels and values. The
 * flag piotEnvDiagnosticPart2 decides between the short and the whole view.
 */
import type { EnvCheckResult } from '#maintenance/env-check/bus.ts';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { failUnknownValue } from '#shared/utils/objects.ts';
import type { DiagnosticCheck, EsmInfo, OrchestratorData, PiotDiagnosticApp, PiotDiagnosticResult } from './result.ts';
import * as values from './values.ts';

export interface DiagnosticRow {
  label: string;
  /** A list has a line for each of its texts. */
  value: values.DiagnosticValue;
}

/** What the rows are made of. The first view knows neither ESM nor orchestrator. */
interface Facts {
  /**
   * Follows the flag and not the presence of answers: in the whole view a row without an answer is
   * listed with an empty value.
   */
  isExtended: boolean;
  env?: EnvCheckResult;
  esm?: EsmInfo;
  orchestrator?: OrchestratorData;
  fr?: FiscalRegisterInfo;
  app?: PiotDiagnosticApp;
  /**
   * Kept whole for the status of the ESM check and the host, which the unwrapped data no longer
   * hold.
   */
  result: PiotDiagnosticResult;
}

/**
 * URL: is shown literally and has no entry in the texts, hence the extra member.
 */
type Label = Parameters<typeof PIoTDiagnosticTxt>[0] | 'URL:';
type Condition = (facts: Facts) => boolean;

/**
 * The value is unknown because peers may send other types than declared; toValue narrows it later.
 * Without a condition the row is shown in both views.
 */
const row = (key: Label, value: (facts: Facts) => unknown, isShown: Condition = () => true) => ({
  key,
  value,
  isShown,
});
/** A row that only the services of the workstation can fill. */
const extended = (key: Label, value: (facts: Facts) => unknown) => row(key, value, ({ isExtended }) => isExtended);
/**
 * Depends on the register alone, so these rows also appear in the short view; without a register
 * they are hidden.
 */
const ofAtol = (key: Label, value: (facts: Facts) => unknown) => row(key, value, ({ fr }) => values.isAtolFr(fr));

/**
 * Only the first licence is read; status, end date and last check all describe that same one.
 */
const license = ({ orchestrator }: Facts) => orchestrator?.instanceInfo?.licenses?.[0];
const lmStatus = ({ orchestrator }: Facts) => orchestrator?.lm?.lmStatus;

/**
 * The order here is the order of the output. Functions must bear any absent fact, hence the
 * optional chaining. Serial and fn prefer the ESM's answer, model and driver version the
 * orchestrator's, and each falls back to the register. The end date of the licence has its own
 * condition, an active licence; it needs no extended, since the short view has no orchestrator and
 * so no licence.
 */
const SECTIONS = {
  other: [row('piot-diagnostic.country', ({ env }) => env?.country)],
  esm: [
    row('piot-diagnostic.piot-services', ({ env }) => values.servicesSummary(env?.services?.esm)),
    row('piot-diagnostic.esm-app', ({ env }) => values.esmAppValue(env?.programs?.esm)),
    extended('piot-diagnostic.esm-version', ({ orchestrator }) => orchestrator?.instanceInfo?.version),
    extended('piot-diagnostic.esp-connection', ({ orchestrator }) => values.connectionValue(orchestrator?.status?.esp)),
    extended('piot-diagnostic.license-status', (facts) => values.licenseStatusValue(license(facts)?.isActive)),
    row(
      'piot-diagnostic.license-active-till',
      (facts) => values.dateValue(license(facts)?.activeTill),
      (facts) => license(facts)?.isActive === true,
    ),
    extended('piot-diagnostic.license-last-sync', (facts) => values.dateTimeValue(license(facts)?.lastSync)),
    extended('piot-diagnostic.tspiot-responds', ({ result }) => values.respondsValue(result.esm)),
    extended('piot-diagnostic.tspiot-id', ({ esm }) => esm?.tspiotId),
    extended('piot-diagnostic.esm-update', ({ esm }) => values.updateValue(esm?.isUpdateAvailable)),
    extended('piot-diagnostic.ip', ({ result }) => result.host),
  ],
  lm: [
    row('piot-diagnostic.lm-status', ({ env }) => values.lmStatusValue(env?.services?.lm)),
    extended('piot-diagnostic.lm-version', (facts) => lmStatus(facts)?.version),
    extended('piot-diagnostic.lm-state', ({ esm }) => values.esmLmStatusValue(esm?.lm?.status)),
    extended('piot-diagnostic.lm-controller-version', ({ orchestrator }) => orchestrator?.lm?.controllerVersion),
    extended('piot-diagnostic.lm-db-version', (facts) => lmStatus(facts)?.dbVersion),
    extended('piot-diagnostic.lm-last-sync', (facts) => values.dateTimeValue(lmStatus(facts)?.lastSync)),
    extended('piot-diagnostic.lm-last-update', (facts) => values.dateTimeValue(lmStatus(facts)?.lastUpdate)),
    extended('piot-diagnostic.lm-db-status', (facts) => values.lmDatabaseStatusValue(lmStatus(facts)?.status)),
    extended('piot-diagnostic.ip', ({ esm }) => esm?.lm?.ip),
    extended('piot-diagnostic.login', ({ esm }) => esm?.lm?.login),
  ],
  fr: [
    row('piot-diagnostic.connection', ({ fr }) =>
      PIoTDiagnosticTxt(fr ? 'piot-diagnostic.connected' : 'piot-diagnostic.not-connected'),
    ),
    row('piot-diagnostic.serial', ({ esm, fr }) => esm?.kktSerial ?? fr?.sn),
    row('piot-diagnostic.fn', ({ esm, fr }) => esm?.fnSerial ?? fr?.fnNumber),
    extended('piot-diagnostic.kkt-inn', ({ esm }) => esm?.kktInn),
    extended('piot-diagnostic.kkt-rnm', ({ orchestrator }) => orchestrator?.dkkt?.kktRnm),
    row('piot-diagnostic.kkt-model', ({ orchestrator, fr }) => orchestrator?.dkkt?.modelName ?? fr?.settings.name),
    row(
      'piot-diagnostic.driver-version',
      ({ orchestrator, fr }) => orchestrator?.dkkt?.dkktVersion ?? fr?.state?.driverVersion,
    ),
    row('piot-diagnostic.driver-arch', ({ env, fr }) => values.driverArchValue(values.envVendor(fr), env?.drivers)),
    row('piot-diagnostic.firmware', ({ fr }) => fr?.firmwareVersion),
    extended('piot-diagnostic.shift', ({ orchestrator }) => orchestrator?.dkkt?.shiftState),
    ofAtol('piot-diagnostic.grpc-uem', ({ env }) => values.servicesSummary(env?.services?.atol)),
    ofAtol('piot-diagnostic.port', ({ fr }) => values.frPort(fr)),
  ],
  'gis-mt': [
    extended('piot-diagnostic.gismt-id', ({ orchestrator }) => orchestrator?.instanceInfo?.regData?.gismtTspiotId),
    extended('URL:', ({ orchestrator }) => orchestrator?.settings?.gismtAddress),
    extended('piot-diagnostic.gismt-timeout', ({ orchestrator }) =>
      values.millisecondsValue(orchestrator?.settings?.cdnCodesCheckTimeout),
    ),
    extended('piot-diagnostic.cdn-timeout', ({ esm }) =>
      values.millisecondsValue(esm?.settings?.cdnHealthCheckTimeout),
    ),
  ],
  app: [
    row('piot-diagnostic.app-version', ({ app }) => values.appVersionValue(app)),
    row('piot-diagnostic.os', ({ app }) => app?.os),
    row('piot-diagnostic.shift', ({ app }) => values.shiftValue(app)),
  ],
};

/**
 * Derived from the table, so a section added there enters the type and the view by itself.
 */
export type DiagnosticSectionId = keyof typeof SECTIONS;
/**
 * Undefined means that the section does not belong to this view, unlike a list whose rows have no
 * values.
 */
export type PiotDiagnosticView = Record<DiagnosticSectionId, DiagnosticRow[] | undefined>;

/** A peer may send anything in place of a text; only texts and numbers are shown. */
function toValue(value: unknown): values.DiagnosticValue {
  // Lists come from servicesSummary, one text per service, and are passed on as they are. Below, a
  // number 77 becomes the text 77, while objects, booleans and null give undefined.
  if (Array.isArray(value)) return value;
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
}

/**
 * Yields the data of a check whether it went well or failed, because an error may come with the
 * part that was answered.
 */
function checkData<Data>(check: DiagnosticCheck<Data, unknown> | undefined): Data | undefined {
  switch (check?.status) {
    // A check that was not made has no status, by the optional chaining above.
    case undefined:
    case 'unavailable':
      return undefined;
    case 'ok':
    case 'error':
      // The check exists here, since a missing one has left by the first case; its data may still
      // be undefined after an error.
      return check!.data;
    default:
      // A status added to DiagnosticCheck needs a case above, or it ends here.
      return failUnknownValue(check, 'Неизвестный статус проверки');
  }
}

/** The rows of the diagnostic, by sections. */
export function piotDiagnosticResultToView(
  result: PiotDiagnosticResult,
  fr: FiscalRegisterInfo | undefined,
  app: PiotDiagnosticApp | undefined,
): PiotDiagnosticView {
  // Read once per call, so that the facts, the conditions and the sections agree with each other.
  const hasServices = isFeatureFlagEnabled('piotEnvDiagnosticPart2');
  // With the flag off the answers of ESM and orchestrator are left out even if they are there,
  // which makes serial, model and driver version fall back to the register. The result still
  // carries them, but only extended rows read it.
  const facts: Facts = {
    isExtended: hasServices,
    env: checkData(result.env),
    esm: hasServices ? checkData(result.esm) : undefined,
    orchestrator: hasServices ? checkData(result.orchestrator) : undefined,
    fr,
    app,
    result,
  };
  // Filtering comes first, so the value of a hidden row is never computed. Labels are looked up on
  // each call, not when the module loads.
  const rowsOf = (rows: readonly ReturnType<typeof row>[]) =>
    rows
      .filter(({ isShown }) => isShown(facts))
      .map(({ key, value }) => ({
        label: key === 'URL:' ? key : PIoTDiagnosticTxt(key),
        value: toValue(value(facts)),
      }));
  // Each row of gis-mt is extended, so without the services it would be an empty list; undefined
  // tells that apart.
  const sections = Object.entries(SECTIONS).map(([id, rows]) => [
    id,
    id === 'gis-mt' && !hasServices ? undefined : rowsOf(rows),
  ]);
  // The compiler does not check the keys here; they match the declared type because they come from
  // SECTIONS.
  return Object.fromEntries(sections);
}
