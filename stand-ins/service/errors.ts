import type { Answer } from '../json-server.ts';

/** A refusal in the service's own form. */
export const refusal = (status: number, code: number, error: string): Answer => ({
  status,
  body: { errors: [{ code, error, moreInfo: '' }] },
});

export const NOT_SIGNED_IN = refusal(401, 12017, 'Неправильный или просроченный ключ доступа');
