import { COUNTER_LIMIT } from '#api/client.ts';
import { orderOf } from '#receipt/receipts.ts';
import type { DemandCounterparty, LocalCounterparty } from '#shared/domain/counterparty.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { tellCashier } from '../tell-cashier.ts';
import type { ReceiptStore } from './receipt-store.ts';

type Search = {
  readonly name: string;
  readonly customer: number;
  readonly buyer: Promise<DemandCounterparty>;
  /** The register's own copy has to do. */
  readonly hurry: () => void;
};

type Take = (buyer: DemandCounterparty, isWanted: () => boolean) => Promise<unknown>;

/**
 * Whoever has shown his card: the service is asked about him while goods are scanned on, and its answer is for this
 * receipt alone. It never fails: `ask` answers the register's own copy where the service has none.
 */
export function createCardSearch(
  receipt: ReceiptStore,
  ask: (owner: LocalCounterparty) => Promise<DemandCounterparty>,
  name: Take,
) {
  const store = new DialogStore<{ newest?: Search }>({});
  let end: Promise<void> | undefined;

  const current = () => {
    const { newest } = store.state;
    return newest?.customer === receipt.customer() ? newest : undefined;
  };

  async function run(search: Search, take: Take): Promise<void> {
    const buyer = await search.buyer;
    await take(buyer, () => current() === search);
    if (store.state.newest === search) store.setState({});
  }

  function begin(owner: LocalCounterparty, take: Take) {
    let hurry!: () => void;
    const own = new Promise<DemandCounterparty>((resolve) => {
      hurry = () => resolve(owner);
    });
    const search = { name: owner.name, customer: receipt.customer(), buyer: Promise.race([ask(owner), own]), hurry };
    store.setState({ newest: search });
    end = run(search, take);
  }

  return {
    store,
    /** Who is looked up for the open receipt. */
    current,
    begin: (owner: LocalCounterparty) => begin(owner, name),
    /**
     * The service was away when the buyer was named, and may tell of his points now: also of one who was new then. An order
     * is sold without points.
     */
    askAgain() {
      const { isDemand, counterparty } = receipt.getState();
      if (!isDemand || counterparty?.kind !== 'local' || orderOf(receipt.getState()) || current()) return;
      begin(counterparty, (buyer, isWanted) =>
        receipt
          .inTurn(async (operations) => {
            if (isWanted() && buyer.kind === 'online') await operations.learnOfBuyer(buyer);
          })
          .catch(tellCashier),
      );
    },
    /** The cashier has named somebody else, or nobody. */
    drop: () => store.setState({}),
    /** Settles when the receipt knows its buyer; after so many milliseconds by the register's own copy. */
    async settled(patience = COUNTER_LIMIT): Promise<void> {
      for (let search = current(); search; search = current()) {
        const timer = setTimeout(search.hurry, patience);
        await end;
        clearTimeout(timer);
      }
    },
  };
}
