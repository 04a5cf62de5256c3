/*
 * Sorts an already redacted event by writing tags and a summary straight into it. A native crash
 * takes its area from the process that died; for other errors several sources are asked in turn,
 * from the operation tag down to a fallback by process. Breadcrumbs and contexts are read after
 * redaction, so what was dropped there can't decide an area.
 */
import type { Breadcrumb, ReportEvent } from './event.ts';
import { oneOf, pick } from './safe-values.ts';
import { AREA_BY_OPERATION, AREA_BY_SYSTEM, SCREEN } from './vocabulary.ts';

/** Seconds: a failed operation so shortly before an error belongs to it. */
const FAILED_OPERATION_WINDOW = 30;

type Code = { system: string; code: number };

/**
 * Without the own-key test a name like "constructor" would find an inherited function instead of
 * an area.
 */
const areaOf = (table: Readonly<Record<string, string>>, name: unknown): string | undefined =>
  typeof name === 'string' && Object.hasOwn(table, name) ? table[name] : undefined;
const operationArea = (operation: unknown) => areaOf(AREA_BY_OPERATION, operation);

/**
 * "unknown" may stand as a tag but has no area, so the search goes on to the next source.
 */
export const isKnownOperation = (value: unknown) => value === 'unknown' || operationArea(value) !== undefined;

const CRASH_AREAS: Record<string, string> = {
  browser: 'crash_main',
  main: 'crash_main',
  renderer: 'crash_renderer',
  GPU: 'crash_gpu',
  'gpu-process': 'crash_gpu',
};

/**
 * The cast holds because safeCodes has rebuilt each row with both fields.
 */
const policyCodes = ({ contexts }: ReportEvent) => (contexts?.error_policy?.codes ?? []) as Code[];

const operationBreadcrumbs = ({ breadcrumbs = [] }: ReportEvent) =>
  breadcrumbs.filter(({ category }) => category === 'app.operation');

function correlatedArea(event: ReportEvent) {
  const id = event.contexts?.operation?.correlation_id;
  if (!id) return undefined;
  return operationArea(operationBreadcrumbs(event).find(({ data }) => data?.correlation_id === id)?.data?.operation);
}

/**
 * For an event at 1000, a failure at 970 still counts; one at 969 is too old and one at 1001 came
 * later. An event with a correlation id is left out, since a guess by time could name another
 * operation.
 */
function failedOperationArea(event: ReportEvent) {
  const { timestamp, contexts } = event;
  if (typeof timestamp !== 'number' || contexts?.operation?.correlation_id) return undefined;
  const isRecentFailure = ({ data, timestamp: at }: Breadcrumb) =>
    data?.phase === 'end' &&
    data.outcome === 'error' &&
    typeof at === 'number' &&
    at <= timestamp &&
    timestamp - at <= FAILED_OPERATION_WINDOW;
  return operationArea(operationBreadcrumbs(event).findLast(isRecentFailure)?.data?.operation);
}

/** Sorts a redacted report: the kind of the error, its area and its screen. `told` is the event before its redaction. */
export function setTriageTags(event: ReportEvent, told: ReportEvent) {
  const { breadcrumbs = [], contexts, platform } = event;
  const tags = event.tags!;
  if (platform === 'native') {
    const details = contexts?.shell?.details as { type?: string } | undefined;
    tags.error_kind = 'crash';
    // With no process type at all the lookup is for "undefined", which ends as "crash_other".
    tags.area = CRASH_AREAS[details?.type ?? String(tags['event.process'])] ?? 'crash_other';
    return;
  }
  const isUnhandled = event.exception?.values?.some(({ mechanism }) => mechanism?.handled === false);
  tags.error_kind = oneOf(['unhandled', 'handled'], told.tags?.error_kind) ?? (isUnhandled ? 'unhandled' : 'handled');
  // The first source with an answer wins: operation "unknown" with a code from "atol" gives "fr".
  // Only unhandled errors are matched by time.
  tags.area =
    operationArea(tags.operation) ??
    policyCodes(event)
      .map(({ system }) => areaOf(AREA_BY_SYSTEM, system))
      .find(Boolean) ??
    correlatedArea(event) ??
    (tags.error_kind === 'unhandled' ? failedOperationArea(event) : undefined) ??
    (tags.process === 'worker' ? 'fr' : 'unknown');
  tags.screen =
    pick(SCREEN, told.tags?.screen) ?? breadcrumbs.findLast(({ category }) => category === 'app.screen')?.data?.screen;
}

/** In place of a message, which may hold anything: "fr · fr_command · atol 4". */
export function setSafeSummary(event: ReportEvent) {
  if (event.platform === 'native') return;
  const { area, operation } = event.tags!;
  // An operation named like its area is told once: "sync", not "sync · sync".
  const parts = [
    area !== 'unknown' && area,
    operation !== 'unknown' && operation !== area && operation,
    ...policyCodes(event).map(({ system, code }) => `${system} ${code}`),
  ].filter(Boolean);
  if (parts.length === 0) return;
  for (const value of event.exception?.values ?? []) {
    // An exception without frames keeps its "[redacted]".
    if (value.stacktrace?.frames?.length) value.value = parts.join(' · ');
  }
}
