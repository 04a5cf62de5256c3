/*
 * Keeps the store's discounts in memory and works out which percentage applies to an item or a
 * buyer. One list is shared: reload replaces it from the database, while computeItems and
 * percentOf read it without waiting. The first load is awaited before the manager is handed out,
 * and later changes in the settings show only after another reload.
 */
import type { ServiceDiscount } from '#api/contract.ts';
import type { ReceiptManagers } from '#receipt/host.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { dbBusClient } from '#storage/page/client.ts';

/** A discount with its folders as paths, so that it also concerns what lies deeper. */
type KnownDiscount = ServiceDiscount & { folders: string[] };

function concerns({ goodIds, folderIds, folders }: KnownDiscount, item: Item): boolean {
  // A discount that names neither goods nor folders covers every item.
  if (!goodIds && !folderIds) return true;
  // The closing slash on both sides keeps the match to whole folder names: "Food" covers
  // "Food/Tea" but not "Foodstuff".
  const path = `${item.assortment.path ?? ''}/`;
  return goodIds?.includes(parseId(item.id).uuid) || folders.some((folder) => path.startsWith(`${folder}/`));
}

/** The store's automatic discounts, in memory. */
export async function createDiscountManager() {
  let discounts: KnownDiscount[] = [];
  async function reload() {
    const row = await dbBusClient.get("SELECT obj FROM settings WHERE id = 'discounts'", []);
    const paths = new Map(
      (await dbBusClient.values('SELECT id, path FROM product_folder', [])).map(([id, path]) => [
        parseId(String(id)).uuid,
        String(path),
      ]),
    );
    // A folder id without a known path adds nothing here, but folderIds itself stays, so such a
    // discount doesn't widen to all goods. The list is swapped in one assignment, after both
    // reads.
    discounts = (JSON.parse(String(row?.obj ?? '[]')) as ServiceDiscount[]).map((discount) => ({
      ...discount,
      folders: (discount.folderIds ?? []).flatMap((id) => paths.get(id) ?? []),
    }));
  }
  await reload();

  /** Of several discounts the buyer gets the greatest. */
  const computeItems: ReceiptManagers['discountManager']['computeItems'] = (items, counterparty) => {
    const buyer = counterparty && parseId(counterparty.id).uuid;
    const open = discounts.filter(({ counterpartyIds }) => !counterpartyIds || counterpartyIds.includes(buyer ?? ''));
    const percents = new Map<string, Decimal>();
    for (const item of items) {
      if (item.assortment.isDiscountProhibited) continue;
      const found = open.filter((discount) => concerns(discount, item)).map(({ percent }) => percent);
      // Percentages aren't added up: 5 and 12 give 12. Items without a discount are absent from
      // the map.
      if (found.length > 0) percents.set(item.id, new Decimal(Math.max(...found)));
    }
    return percents;
  };
  /** What belongs to a buyer, whatever he buys; nothing for most. */
  function percentOf(counterpartyId: string): number | undefined {
    const { uuid } = parseId(counterpartyId);
    // Discounts open to everybody have no counterpartyIds and are left out here.
    const own = discounts.filter(
      ({ counterpartyIds, goodIds, folderIds }) => !goodIds && !folderIds && counterpartyIds?.includes(uuid),
    );
    return own.length > 0 ? Math.max(...own.map(({ percent }) => percent)) : undefined;
  }
  return { reload, computeItems, percentOf };
}
