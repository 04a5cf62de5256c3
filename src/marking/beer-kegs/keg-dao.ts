import { appRandomUUID } from '#shared/run/ids.ts';
import { DAO } from '#storage/dao.ts';
import { dbBusClient } from '#storage/page/client.ts';

/** A keg on tap as it is kept; it is written once and never changed. */
export type BeerKegRow = {
  id: string;
  /** Litres. */
  volume: number;
  /** ISO. */
  open: string;
  /** A date's own text, or empty. */
  expired: string;
  /** Names the tap. */
  note: string;
  markCode: string;
  validationStatus: string;
  /** An entity id. */
  productId: string;
};

export type BeerKeg = Pick<BeerKegRow, 'id' | 'volume' | 'note' | 'markCode' | 'validationStatus' | 'productId'> & {
  title: string;
  open: Date;
  expired?: Date;
  imgSrc?: string;
};

/** The days of a keg that was taken off its tap; an older version has noted none. */
type FormerDays = { readonly [Day in 'open' | 'expired']: BeerKegRow[Day] | null };

export class BeerKegDao extends DAO {
  all() {
    return this.queryAll<BeerKegRow>('SELECT * FROM beer_kegs');
  }

  write(keg: Omit<BeerKegRow, 'id'>) {
    const { volume, open, expired, note, markCode, validationStatus, productId } = keg;
    return this.run(
      `INSERT INTO beer_kegs (id, volume, open, expired, note, markCode, validationStatus, productId)
       VALUES (@id, @volume, @open, @expired, @note, @markCode, @validationStatus, @productId)`,
      { id: appRandomUUID(), volume, open, expired, note, markCode, validationStatus, productId },
    );
  }

  deleteById(id: string) {
    return this.run('DELETE FROM beer_kegs WHERE id = @id', { id });
  }

  selectByProductId(productId: string) {
    return this.queryAll<BeerKegRow>('SELECT * FROM beer_kegs WHERE productId = ?', productId);
  }

  async isKmExist(markCode: string): Promise<boolean> {
    const row = await this.queryOne<{ 'COUNT(id)': number }>(
      'SELECT COUNT(id) FROM beer_kegs WHERE markCode = ?',
      markCode,
    );
    return (row?.['COUNT(id)'] ?? 0) > 0;
  }

  /** Of the one with this code that was taken off its tap: it comes back as old as it was. */
  selectFormerDays(markCode: string) {
    return this.queryOne<FormerDays>('SELECT open, expired FROM former_keg WHERE markCode = ?', markCode);
  }

  selectByMark(markCode: string) {
    return this.queryOne<BeerKegRow>('SELECT * FROM beer_kegs WHERE markCode = ?', markCode);
  }
}

export const beerKegsDao = new BeerKegDao(dbBusClient);

export const convertBeerKegDaoFromBeerKeg = (rows: readonly BeerKegRow[]): BeerKeg[] =>
  rows.map(({ id, volume, open, expired, note, markCode, validationStatus, productId }) => ({
    id,
    volume,
    title: note,
    open: new Date(open),
    expired: expired ? new Date(expired) : undefined,
    note,
    markCode,
    validationStatus,
    productId,
  }));

/** The kegs that a product is poured from. */
export const findKegById = async (productId: string): Promise<readonly BeerKeg[]> =>
  convertBeerKegDaoFromBeerKeg(await beerKegsDao.selectByProductId(productId));
