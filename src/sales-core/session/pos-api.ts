import { pageOf } from '#api/answers.ts';
import { type ServiceCounterparty, ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import type { ReceiptManagers } from '#receipt/host.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { counterLimit } from './status.ts';

/** What only the service knows. */
export const posApi: ReceiptManagers['posApi'] = {
  async loadOnlineCounterpartyDetails(counterparty) {
    // A name may fill more than the first page.
    const search = counterparty.phone || counterparty.discountCardNumber || counterparty.name;
    const { uuid } = parseId(counterparty.id);
    try {
      const { rows } = await httpClient.fetch(
        { method: 'GET', path: ServicePath.counterparties, params: { search } },
        { limit: counterLimit(), read: pageOf<ServiceCounterparty>() },
      );
      const found = rows.find(({ id }) => id === uuid);
      return found ? new OnlineCounterparty({ ...found, id: counterparty.id }, found) : counterparty;
    } catch (failure) {
      if (failure instanceof DravikError && failure.kind === 'network-error') throw new NetworkException();
      throw failure;
    }
  },
};
