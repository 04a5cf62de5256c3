export const CALL_META_CHANNEL_SUFFIX = '#meta';
export const MAX_ID_LENGTH = 64;

/** What travels with a call beside its arguments. */
export interface CallMeta {
  correlationId: string;
}

/** The metadata with its known field alone, or nothing when it isn't valid. */
export function normalizeCallMeta(value: unknown): CallMeta | undefined {
  if (!value || typeof value !== 'object' || !('correlationId' in value)) return undefined;
  const { correlationId } = value;
  const valid = typeof correlationId === 'string' && correlationId.length > 0 && correlationId.length <= MAX_ID_LENGTH;
  return valid ? { correlationId } : undefined;
}

export function callMetaChannel(subChannel: string): string {
  return subChannel + CALL_META_CHANNEL_SUFFIX;
}
