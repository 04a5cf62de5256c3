/*
 * Gathers timed events into a run held in a closure, and turns it into a summary when the
 * finishing mark or a finish event comes. A begin opens the run, and marks and values fill it. The
 * finish closes it, works out the durations, logs one line and hands the summary on.
 */
import { logger } from '#shared/logger/logger.ts';
import type { Extra, MetricDefinition, Summary, Values } from '../definitions.ts';
import type { MetricEvent } from '../metrics.ts';

type Run = { origin: number; marks: Map<string, number>; values: Values; extra: Extra };

/** Turns the marks of one metric into a summary, once a run; what comes outside a run is ignored. */
export function createMetricCollector(
  id: string,
  definition: MetricDefinition,
  report: (summary: Summary) => void,
  originOf = (begunAt: number) => begunAt,
) {
  // Undefined between runs; a new begin replaces a run that never finished.
  let run: Run | undefined;

  function mark({ marks, extra, origin }: Run, name: string, at: number, more: Extra = {}) {
    // A repeated once-only mark loses its extras too, not just its time.
    if (marks.has(name) && definition.onceMarks?.includes(name)) return;
    marks.set(name, at - origin);
    Object.assign(extra, more);
  }

  function finish({ marks, values, extra }: Run) {
    // Cleared before reporting, so a second finish finds no run even if the report throws.
    run = undefined;
    const durations = Object.entries(definition.durations).map(([name, [start, end]]) => {
      const [from, to] = [marks.get(start), marks.get(end)];
      // With sync_started at 100 and sync_finished at 400 this gives 300; with either missing,
      // undefined, which the log line leaves out.
      return [name, from === undefined || to === undefined ? undefined : to - from];
    });
    const rssMb = Math.round(process.memoryUsage.rss() / 2 ** 20);
    const summary = {
      metrics: { ...Object.fromEntries(marks), ...Object.fromEntries(durations) },
      values,
      extra,
      rssMb,
    };
    logger.info(`[${id}] ${defaultSummaryLine(summary)}`);
    report(summary);
  }

  return function applyBusEvent(event: MetricEvent) {
    if (event.type === 'begin') run = { origin: originOf(event.at), marks: new Map(), values: {}, extra: {} };
    if (!run) return;
    if (event.type === 'value') run.values[event.name] = event.value;
    if (event.type === 'mark') {
      mark(run, event.name, event.at, event.extra);
      if (event.name === definition.finishMark) finish(run);
    }
    if (event.type === 'finish') {
      mark(run, definition.finishMark, event.at);
      // Values given with the finish replace earlier ones of the same name.
      Object.assign(run.values, event.values);
      finish(run);
    }
  };
}

/** The summary in one line, the earliest mark first. */
export function defaultSummaryLine({ metrics, values, extra, rssMb }: Summary): string {
  const times = Object.entries(metrics).filter((entry): entry is [string, number] => entry[1] !== undefined);
  return [
    ...times.sort(([, a], [, b]) => a - b).map(([name, time]) => `${name}=${time}ms`),
    ...Object.entries(values).map(([name, value]) => `${name}=${value}`),
    ...Object.entries(extra).flatMap(([name, value]) => (value === undefined ? [] : `${name}=${value}`)),
    `rss=${rssMb}MB`,
  ].join(' ');
}
