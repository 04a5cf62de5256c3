/*
 * Replaces the global fetch to check both what postEntityDebtrepayment sends and what it answers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type DebtRepayment, postEntityDebtrepayment } from './index.ts';

afterEach(() => void vi.restoreAllMocks());

// The body decides whether data is there, not the status: an empty text and HTML both fail to
// parse, while a 500 with JSON keeps its data.
test.each<[number, string | null, object]>([
  [204, null, { status: 204 }],
  [200, '{"id":"1"}', { status: 200, data: { id: '1' } }],
  [500, '{"errors":[]}', { status: 500, data: { errors: [] } }],
  [502, '<html>Bad gateway</html>', { status: 502 }],
])('an answer %i with the body %s', async (status, body, answer) => {
  const send = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(body, { status }));
  const repayment = { id: '1', sum: 10.5 } as DebtRepayment;
  const headers = { 'content-type': 'application/vnd.shop+json', 'X-Till': '3' };
  // PUT is passed to show that the caller can't change the method.
  expect(await postEntityDebtrepayment(repayment, { baseUrl: 'http://service', method: 'PUT', headers })).toEqual(
    answer,
  );
  const [url, options] = send.mock.calls[0]!;
  expect([url, options!.method, options!.body]).toEqual([
    'http://service/entity/debtrepayment',
    'POST',
    '{"id":"1","sum":10.5}',
  ]);
  // Headers lists lower-case names in sorted order, so the object above must be sorted too.
  expect([...(options!.headers as Headers)]).toEqual(
    Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]),
  );
});
