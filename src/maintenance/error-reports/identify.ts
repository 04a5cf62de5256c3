/** What a report tells of a thrown value. */
export type ReportType = { type: string; causes?: ReportType[] };

const DEEPEST = 4;

/** The classes, and the ready-made errors, that a report may name. Names are texts, for minifying renames classes. */
const knownTypes = new Map<unknown, string>(
  Object.entries({
    Error,
    TypeError,
    RangeError,
    ReferenceError,
    SyntaxError,
    EvalError,
    URIError,
    AggregateError,
  }).map(([name, type]) => [type, name]),
);

/** Adds classes and ready-made errors under the names by which a room exports them; what else it exports is passed over. */
export function teachErrorTypes(exported: Record<string, unknown>) {
  for (const [name, type] of Object.entries(exported)) {
    const isClass = typeof type === 'function' && type.prototype instanceof Error;
    if (isClass || type instanceof Error) knownTypes.set(type, name);
  }
}

type Umbrella = Error & { exceptions: Iterable<unknown> };
const isUmbrella = (error: unknown): error is Umbrella =>
  error instanceof Error && error.name === 'UmbrellaException' && 'exceptions' in error;

/** Sorts a thrown value into the few types that reports know; a subclass without a name of its own is unknown. */
export function identify(error: unknown, depth = 0): ReportType {
  if (depth > DEEPEST) return { type: 'UnknownError' };
  if (typeof DOMException === 'function' && error instanceof DOMException && error.name === 'AbortError') {
    return { type: 'AbortError' };
  }
  if (isUmbrella(error)) {
    return { type: 'UmbrellaException', causes: [...error.exceptions].map((cause) => identify(cause, depth + 1)) };
  }
  return { type: knownTypes.get(error) ?? knownTypes.get((error as Error | undefined)?.constructor) ?? 'UnknownError' };
}
