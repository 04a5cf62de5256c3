import type { CashierInfo } from '#shared/domain/context.ts';
import { library } from '../library.ts';

const { db } = library.storage;
/** The default cashier's uid in the page's local storage. */
const UID = 'uid';

export type CashierManager = Awaited<ReturnType<typeof createCashierManager>>;

/** The store's cashiers, in memory: screens ask without waiting. */
export async function createCashierManager() {
  let cashiers: CashierInfo[] = [];
  async function reload() {
    const rows = await db.all('SELECT obj FROM cashier ORDER BY name, first_name', []);
    cashiers = rows.map(({ obj }) => JSON.parse(String(obj)));
  }
  await reload();

  const selectByUid = (uid: string | null) => cashiers.find((cashier) => cashier.uid === uid);
  return {
    reload,
    selectByUid,
    mainOrFirstCashier: () => selectByUid(localStorage.getItem(UID)) ?? cashiers[0],
    setMain: (uid: string) => localStorage.setItem(UID, uid),
  };
}
