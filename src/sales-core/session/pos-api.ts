import { pageOf } from '#api/answers.ts';
import { type ServiceCounterparty, ServicePath } from '#api/contract.ts';
import { mayPassLater } from '#api/offline-queue.ts';
import { httpClient } from '#api/page/http-client.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { isFresh, soughtBy } from '../desk/counterparty-manager.ts';
import { withPointsLeft } from '../desk/points-left.ts';
import type { Journal } from '../journal/journal.ts';
import { counterLimit } from './status.ts';

/** What only the service knows. */
export function createPosApi({ spentPoints }: Pick<Journal, 'spentPoints'>) {
  /** `spent`: asked for before, since a sale that reaches the service meanwhile is known there. */
  async function load(
    counterparty: OnlineCounterparty,
    spent: Readonly<Record<string, number>>,
  ): Promise<OnlineCounterparty> {
    const search = soughtBy(counterparty);
    const { uuid } = parseId(counterparty.id);
    try {
      const { rows } = await httpClient.fetch(
        { method: 'GET', path: ServicePath.counterparties, params: { search } },
        { limit: counterLimit(), read: pageOf<ServiceCounterparty>() },
      );
      const found = rows.find(({ id }) => id === uuid);
      if (!found) return counterparty;
      return new OnlineCounterparty({ ...withPointsLeft(found, spent), id: counterparty.id }, found);
    } catch (failure) {
      throw mayPassLater(failure) ? new NetworkException() : failure;
    }
  }

  return {
    /** Whoever has waited for the search doesn't wait for the same answer again. */
    loadOnlineCounterpartyDetails: async (buyer: OnlineCounterparty) =>
      isFresh(buyer) ? buyer : load(buyer, await spentPoints()),

    /** The buyer of a receipt as he is by now, when another one has spent points of his that the service believes he has. */
    async loadSpender(counterparty: OnlineCounterparty, receiptId?: string): Promise<OnlineCounterparty | undefined> {
      const spent = await spentPoints(receiptId);
      return spent[parseId(counterparty.id).uuid] ? load(counterparty, spent) : undefined;
    },
  };
}
