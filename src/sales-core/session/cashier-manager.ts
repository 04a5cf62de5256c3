import { CASHIERS_PER_PAGE, getCashiersFx } from '#screens/shell/cashiers/index.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { cashiersApiClient } from '#storage/page/cashiers.ts';
import { dbBusClient } from '#storage/page/client.ts';

/** The default cashier's uid in the page's local storage. */
const UID = 'uid';

/** The store's cashiers, in memory: screens ask without waiting. */
export async function createCashierManager(getMainId: () => string | undefined) {
  let cashiers: CashierInfo[] = [];
  const selectByUid = (uid: string | null) => cashiers.find((cashier) => cashier.uid === uid);

  async function reload() {
    const rows = await dbBusClient.all('SELECT obj FROM cashier ORDER BY name, first_name', []);
    // A store that loses its last cashier during the day goes on with the one it had.
    if (rows.length === 0) return;
    cashiers = rows.map(({ obj }) => JSON.parse(String(obj)));
    if (selectByUid(localStorage.getItem(UID))) return;
    // A new sign-in begins with the cashier that the store names.
    const main = cashiers.find(({ id }) => parseId(id).uuid === getMainId()) ?? cashiers[0]!;
    localStorage.setItem(UID, main.uid);
  }
  await reload();
  getCashiersFx.use(({ search, offset }) =>
    search.trim() === ''
      ? cashiersApiClient.getCashiers(CASHIERS_PER_PAGE, offset)
      : cashiersApiClient.searchCashier(search, offset, CASHIERS_PER_PAGE),
  );

  return {
    reload,
    selectByUid,
    /** By the uuid that documents name him with. */
    findById: (uuid: string | undefined) => cashiers.find(({ id }) => parseId(id).uuid === uuid),
    isEmpty: () => cashiers.length === 0,
    mainOrFirstCashier: () => selectByUid(localStorage.getItem(UID)) ?? cashiers[0]!,
    /** The next sign-in chooses anew. */
    close: () => localStorage.removeItem(UID),
  };
}
