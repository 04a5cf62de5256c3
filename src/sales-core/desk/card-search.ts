import type { DemandCounterparty, LocalCounterparty } from '#shared/domain/counterparty.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { ReceiptStore } from './receipt-store.ts';

type Search = { readonly name: string; readonly customer: number; readonly buyer: Promise<DemandCounterparty> };

/**
 * Whoever has shown his card: the service is asked about him while goods are scanned on, and its answer is for this
 * receipt alone. It never fails: `ask` answers the register's own copy where the service has none.
 */
export function createCardSearch(
  receipt: ReceiptStore,
  ask: (owner: LocalCounterparty) => Promise<DemandCounterparty>,
  name: (buyer: DemandCounterparty, isWanted: () => boolean) => Promise<unknown>,
) {
  const store = new DialogStore<{ newest?: Search }>({});
  let end: Promise<void> | undefined;

  const current = () => {
    const { newest } = store.state;
    return newest?.customer === receipt.customer() ? newest : undefined;
  };

  async function run(search: Search): Promise<void> {
    const buyer = await search.buyer;
    await name(buyer, () => current() === search);
    if (store.state.newest === search) store.setState({});
  }

  return {
    store,
    /** Who is looked up for the open receipt. */
    current,
    begin(owner: LocalCounterparty) {
      const search = { name: owner.name, customer: receipt.customer(), buyer: ask(owner) };
      store.setState({ newest: search });
      end = run(search);
    },
    /** The cashier has named somebody else, or nobody. */
    drop: () => store.setState({}),
    /** Settles when the receipt knows its buyer. */
    async settled(): Promise<void> {
      while (current()) await end;
    },
  };
}
