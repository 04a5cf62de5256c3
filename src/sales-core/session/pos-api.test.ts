/*
 * Checks that a failed lookup of a buyer reaches the caller as NetworkException for status 503,
 * but as DravikError for 400.
 */
import { expect, it, vi } from 'vitest';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createPosApi } from './pos-api.ts';

it.each([
  ['stumbles', 503, NetworkException],
  ['refuses', 400, DravikError],
])('tells a service that %s over a buyer from the other kind', async (_, status, Failure) => {
  // Both rows reject with the same class, so only the status can change the outcome.
  vi.spyOn(httpClient, 'fetch').mockRejectedValue(new DravikError([], status));
  // This buyer must not count as fresh, or he would be returned without a request.
  const buyer = new OnlineCounterparty({ id: 'S_1_Counterparty', name: 'Анна' } as never, {} as never);
  const posApi = createPosApi({ spentPoints: async () => ({}) });
  await expect(posApi.loadOnlineCounterpartyDetails(buyer)).rejects.toThrow(Failure);
});
