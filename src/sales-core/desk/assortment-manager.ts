/*
 * Searches the stored goods, passing skip and limit on unchanged; id and name come from the row,
 * the other fields from the JSON in its obj.
 */
import type { Managers } from '#shared/domain/context.ts';
import type { GoodsRecord } from '#storage/goods-record.ts';
import { goods } from '#storage/page/daos.ts';

export const assortmentManager: Managers['assortmentManager'] = {
  async search(text, skip, limit) {
    const { data } = await goods.search(text, skip, limit);
    return {
      data: data.map(({ id, name, obj }) => {
        const { image, uom, markType, packagingType } = JSON.parse(obj) as GoodsRecord;
        return { id, name, image, uom, markType, packagingType };
      }),
    };
  },
};
