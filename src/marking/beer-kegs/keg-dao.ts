import type { Decimal } from '#shared/domain/decimal.ts';
import { logger } from '#shared/logger/logger.ts';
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
  /** What it still holds, in litres; absent where nobody knows. */
  left?: Decimal;
};

/** A keg as far as it tells what is left in it. */
export type MeasuredKeg = Pick<BeerKegRow, 'id' | 'markCode' | 'volume'>;
/** One that was taken off its tap; an older version has noted no dates. */
type FormerKeg = MeasuredKeg & { readonly [Day in 'open' | 'expired']: BeerKegRow[Day] | null };
export type LeftInKeg = (keg: MeasuredKeg) => Promise<Decimal | undefined>;

export class BeerKegDao extends DAO {
  all() {
    return this.queryAll<BeerKegRow>('SELECT * FROM beer_kegs');
  }

  /** `id`: of one that comes back to a tap. */
  write({ id = appRandomUUID(), ...keg }: Omit<BeerKegRow, 'id'> & { id?: string }) {
    const { volume, open, expired, note, markCode, validationStatus, productId } = keg;
    return this.run(
      `INSERT INTO beer_kegs (id, volume, open, expired, note, markCode, validationStatus, productId)
       VALUES (@id, @volume, @open, @expired, @note, @markCode, @validationStatus, @productId)`,
      { id, volume, open, expired, note, markCode, validationStatus, productId },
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

  /** The one with this code that was taken off its tap. */
  selectFormer(markCode: string) {
    return this.queryOne<FormerKeg>('SELECT * FROM former_keg WHERE markCode = ?', markCode);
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

/** By its label. */
export const isEmpty = ({ left }: BeerKeg): boolean => left?.eq(0) ?? false;

/** Beer is sold also where it can't be told. */
export async function withLeft<Keg extends MeasuredKeg>(
  keg: Keg,
  leftInKeg?: LeftInKeg,
): Promise<Keg & Pick<BeerKeg, 'left'>> {
  try {
    return { ...keg, left: await leftInKeg?.(keg) };
  } catch (failure) {
    logger.error('Остаток в кеге неизвестен', failure);
    return keg;
  }
}

/** The kegs that a product is poured from, the empty ones last. */
export async function findKegById(productId: string, leftInKeg: LeftInKeg): Promise<readonly BeerKeg[]> {
  const kegs = convertBeerKegDaoFromBeerKeg(await beerKegsDao.selectByProductId(productId));
  const known = await Promise.all(kegs.map((keg) => withLeft(keg, leftInKeg)));
  return known.sort((one, other) => Number(isEmpty(one)) - Number(isEmpty(other)));
}
