import { type ServiceCounterparty, type ServicePage, ServicePath } from '#api/service-paths.ts';
import type { ReceiptManagers } from '#receipt/host.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { library } from '../library.ts';

const { HttpClient, api, sales } = library;

/** What only the service knows. */
export const posApi: ReceiptManagers['posApi'] = {
  async loadOnlineCounterpartyDetails(counterparty) {
    const { uuid } = parseId(counterparty.id);
    try {
      const { rows } = await HttpClient.fetch<ServicePage<ServiceCounterparty>>({
        method: 'GET',
        path: ServicePath.counterparties,
        params: { search: counterparty.name },
      });
      const found = rows.find(({ id }) => id === uuid);
      return found ? new OnlineCounterparty({ ...found, id: counterparty.id }, found) : counterparty;
    } catch (failure) {
      if (failure instanceof api.DravikError && failure.kind === 'network-error') throw new sales.NetworkException();
      throw failure;
    }
  },
};
