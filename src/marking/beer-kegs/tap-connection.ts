import type { TapConnectRequest } from '#api/clients/beer-kegs.ts';
import type { MarkType } from '#shared/domain/goods.ts';
import { moscowTime } from '#shared/utils/dates.ts';
import type { BeerKegRow } from './keg-dao.ts';
import { beerKegsTxt } from './texts.ts';

export type NewKeg = Pick<BeerKegRow, 'validationStatus' | 'volume' | 'note' | 'open' | 'productId'> & {
  mark: string;
  markType: MarkType;
  /** "dd.MM.yyyy", or empty. */
  expired: string;
};

const tapOf = ({ note }: Pick<BeerKegRow, 'note'>) => note.replace(/\s/g, '').toLowerCase();

/** Whether a keg has stood where this new one stands now: the note names the tap. Without one, the beer has a single tap. */
export const isOnTapOf = (keg: Pick<BeerKegRow, 'note' | 'productId'>, added: Pick<NewKeg, 'note' | 'productId'>) =>
  tapOf(keg) === tapOf(added) && (tapOf(added) !== '' || keg.productId === added.productId);

/** What the service is told of a keg; times are Moscow's. */
export const toTapConnection = (keg: NewKeg, expired?: Date): TapConnectRequest => ({
  assortmentId: keg.productId,
  mark: {
    cis: keg.mark,
    moment: moscowTime(new Date(keg.open)),
    bestBefore: expired && moscowTime(expired),
    tap: keg.note || beerKegsTxt('create-keg.keg-label'),
    volume: keg.volume,
  },
});
