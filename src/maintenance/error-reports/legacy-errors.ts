import type { ExceptionValue, ReportEvent } from './event.ts';

type Serializer = (error: unknown) => { values?: ExceptionValue[] } | undefined;
/** Installed by a sales core that was built elsewhere and knows its own errors better. */
export const legacyErrors: { serializer?: Serializer } = {};

export function prepareLegacyErrorEvent(event: ReportEvent, hint: { originalException?: unknown }): ReportEvent {
  const { serializer } = legacyErrors;
  if (!hint.originalException || !serializer) return event;
  try {
    const values = serializer(hint.originalException)?.values;
    if (!values?.length) return event;
    const mechanism = event.exception?.values?.[0]?.mechanism;
    return { ...event, exception: { values: values.map((value) => ({ ...value, mechanism })) } };
  } catch {
    return event;
  }
}
