import { CUSTOMER_LIMIT } from './contract.ts';

/** One request to a terminal's service, which may wait for the customer. A failure knows whether it ever left. */
export async function postJson<Answer>(
  send: typeof fetch,
  url: string,
  body: object,
  timeLimit = CUSTOMER_LIMIT,
): Promise<Answer> {
  const answer = await send(url, {
    method: 'POST',
    // A connection kept for the next payment may break just as that one is sent.
    headers: { 'Content-Type': 'application/json', Connection: 'close' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(timeLimit),
  });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return (await answer.json()) as Answer;
}
