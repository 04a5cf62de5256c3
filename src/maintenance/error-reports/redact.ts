/*
 * Copies an error event field by field into a new one, so a field that no line here names is
 * dropped. Tags and contexts run through tables that pair a name with its own check, and a value
 * that fails becomes undefined. The triage functions then write the area, the screen and a summary
 * into the copy, and undefined fields are taken out last.
 */
import { redactBreadcrumb } from './breadcrumbs.ts';
import { type ExceptionValue, KEPT_BREADCRUMBS, type ReportEvent } from './event.ts';
import {
  coreClassName,
  filename,
  identifier,
  oneOf,
  pick,
  safeStack,
  wholeNumber,
  withoutUndefined,
} from './safe-values.ts';
import { isKnownOperation, setSafeSummary, setTriageTags } from './triage.ts';
import {
  CORRELATION_ID,
  COUNTRIES,
  EXIT_REASONS,
  FR_MODEL,
  FR_VENDORS,
  POLICY_SYSTEMS,
  PROCESS_TYPES,
  RUNTIMES,
  UUID,
  VERSION,
} from './vocabulary.ts';

export { redactExpectedErrorMetric } from './expected-errors.ts';
export { sanitizeUrl } from './safe-values.ts';

const REDACTED = '[redacted]';
const KEPT_CODES = 4;
const LARGEST_CODE = 65_535;

type Fields = Record<string, unknown>;

/** The safe copy of an error event: what isn't known by its shape or its list stays here. */
export function redactErrorEvent(event: ReportEvent): ReportEvent {
  const { event_id, timestamp, start_timestamp, platform, release, dist, environment, level = 'error' } = event;
  const result: ReportEvent = {
    event_id,
    timestamp,
    start_timestamp,
    platform,
    release,
    dist,
    environment,
    level,
    exception: event.exception && { values: event.exception.values?.map(redactException) },
    threads: event.threads && {
      values: event.threads.values?.map(({ id, crashed, current, stacktrace }) => ({
        id,
        crashed,
        current,
        stacktrace: safeStack(stacktrace),
      })),
    },
    tags: safeTags(event),
    contexts: safeContexts(event),
    breadcrumbs: event.breadcrumbs?.slice(-KEPT_BREADCRUMBS).map(redactBreadcrumb),
    user: pick(UUID, event.user?.id) === undefined ? undefined : { id: event.user!.id },
    debug_meta: event.debug_meta?.images && { images: event.debug_meta.images.map(redactImage) },
  };
  // A native crash may come with threads alone and stays as it is. Another event without
  // exceptions, such as a bare message, gets one to carry the error; it has no mechanism, so
  // triage counts it as handled unless the event's own tag says otherwise.
  if (!result.exception?.values?.length && platform !== 'native') {
    result.exception = { values: [{ type: 'UnknownError', value: REDACTED }] };
  }
  // The order matters: the summary reads the area that triage has just set. The source event goes
  // along because its `error_kind` and `screen` tags aren't in TAGS and so are missing from the
  // copy.
  setTriageTags(result, event);
  setSafeSummary(result);
  return withoutUndefined(result);
}

/**
 * The message is given up whatever it holds; setSafeSummary may later put known words in its
 * place.
 */
function redactException({ type, mechanism, stacktrace, thread_id }: ExceptionValue): ExceptionValue {
  return {
    type: coreClassName(identifier(type) ?? 'UnknownError'),
    value: REDACTED,
    mechanism: mechanism && {
      type: identifier(mechanism.type) ?? 'generic',
      handled: mechanism.handled,
      synthetic: mechanism.synthetic,
    },
    stacktrace: safeStack(stacktrace),
    thread_id,
  };
}

type Image = NonNullable<NonNullable<ReportEvent['debug_meta']>['images']>[number];
/**
 * "C:\Users\me\lib.dll" becomes "lib.dll". A missing `code_file` becomes an empty string and so
 * outlives withoutUndefined, while a missing `debug_file` vanishes.
 */
const redactImage = ({ type, code_id, debug_id, image_addr, image_size, code_file, debug_file }: Image): Image => ({
  type,
  code_id,
  debug_id,
  image_addr,
  image_size,
  code_file: filename(code_file) ?? '',
  debug_file: filename(debug_file),
});

const asFlag = (value: unknown) => oneOf(['true', 'false'], typeof value === 'boolean' ? String(value) : value);

/**
 * The table is walked, not the event's tags, so a new tag reaches the report only once it has a
 * line here.
 */
const TAGS: Record<string, (value: unknown) => unknown> = {
  LOW_RAM: asFlag,
  // "15.9 GB" passes, "16GB" doesn't for want of the space.
  RAM: (value) => pick(/^\d+(\.\d+)? GB$/, value),
  process: (value) => oneOf(['main', 'renderer', 'worker'], value),
  platform: (value) => oneOf(['win32', 'linux', 'darwin'], value),
  report_rule: (value) => pick(/^SERR-\d\d(,SERR-\d\d)*$/, value),
  operation: (value) => (isKnownOperation(value) ? value : undefined),
  country: (value) => oneOf(COUNTRIES, value),
  fr_vendor: (value) => oneOf([...FR_VENDORS, 'none'], value),
  'event.process': (value) => oneOf(PROCESS_TYPES, value),
};

const safeTags = ({ tags = {} }: ReportEvent): Fields =>
  Object.fromEntries(Object.entries(TAGS).map(([name, keep]) => [name, keep(tags[name])]));

const MACHINE_FIELDS = ['arch', 'memory_size', 'free_memory', 'trace_id', 'span_id', 'parent_span_id', 'op', 'status'];
/**
 * Slashes, colons and "@" fail the pattern, so a path or an e-mail address is dropped, as is a
 * text over 80 characters.
 */
const isPlain = (value: unknown) =>
  ['number', 'boolean'].includes(typeof value) || pick(/^[\w. -]{1,80}$/, value) !== undefined;
const machine = (context: Fields): Fields =>
  Object.fromEntries(MACHINE_FIELDS.map((name) => [name, isPlain(context[name]) ? context[name] : undefined]));
const software = (context: Fields): Fields => ({
  ...machine(context),
  name: oneOf(RUNTIMES, context.name),
  version: pick(/^[\dv._+() -]{1,50}$/, context.version),
});

const CONTEXTS: Record<string, (context: Fields) => Fields | undefined> = {
  os: software,
  runtime: software,
  device: machine,
  trace: machine,
  installation: ({ id }) => (pick(UUID, id) ? { id } : undefined),
  fr: ({ model, firmware, driver }) => ({
    model: pick(FR_MODEL, model),
    firmware: pick(VERSION, firmware),
    driver: pick(VERSION, driver),
  }),
  operation: ({ correlation_id }) => (pick(CORRELATION_ID, correlation_id) ? { correlation_id } : undefined),
  error_policy: ({ codes }) => (Array.isArray(codes) ? { codes: safeCodes(codes) } : undefined),
};

/**
 * The cut comes before the checks: of five rows with a bad first one, three remain, and the fifth
 * doesn't move up.
 */
const safeCodes = (codes: Fields[]) =>
  codes.slice(0, KEPT_CODES).flatMap((row) => {
    const system = oneOf(POLICY_SYSTEMS, row?.system);
    const code = wholeNumber(row?.code, -LARGEST_CODE);
    // wholeNumber checks only the lower bound, so the upper one is checked here: 65535 and -65535
    // stay, 70000 drops its whole row.
    return system === undefined || code === undefined || code > LARGEST_CODE ? [] : { system, code };
  });

function safeContexts({ contexts = {}, platform }: ReportEvent): NonNullable<ReportEvent['contexts']> {
  const kept = Object.entries(CONTEXTS).map(([name, keep]) => [name, contexts[name] && keep(contexts[name])]);
  const details = contexts.shell?.details as Fields | undefined;
  // Only a native crash keeps its exit details; triage later reads their `type` to name the crash
  // area.
  const shell = platform === 'native' && details && { details: exitDetails(details) };
  return { ...Object.fromEntries(kept), ...(shell && { shell }) };
}

/**
 * The exit code has no narrow range like the policy codes: -1073741819 is a safe integer and
 * passes.
 */
const exitDetails = ({ reason, exitCode, type }: Fields): Fields => ({
  reason: oneOf(EXIT_REASONS, reason),
  exitCode: wholeNumber(exitCode),
  type: oneOf(PROCESS_TYPES, type),
});
