import { type Counter, Mark, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import type { BeerKeg } from './keg-dao.ts';

type Poured = {
  /** Of the pack, or litres. */
  count: number;
  pack?: Pack;
  keg?: Pick<BeerKeg, 'markCode'>;
  /** The codes of an edited position. */
  marks?: readonly Mark[];
  /** Returned beer has no code, unless it was prepaid. */
  isMarked: boolean;
};

function markOf({ markCode: mark }: Pick<BeerKeg, 'markCode'>): Mark {
  if (mark !== NO_CODE) return Mark.from(mark);
  const description = uikitTxt('create-keg.validation-success-message');
  return new Mark({
    value: mark,
    status: 'SUCCESS',
    chzCheckResult: { mark, status: 'OK', productInfo: null, description, mode: 'ONLINE', source: 'CHZ' },
  });
}

/** What was poured, in litres, with the code of its keg. The keg of an edited position may be gone: its code stays. */
export function newQuantity({ count, pack, keg, marks = [], isMarked }: Poured): Counter {
  const litres = new Decimal(count).times(pack?.quantity ?? 1);
  if (isMarked && marks.length > 0) return new QuantityWithMark(litres, marks);
  return isMarked && keg ? new QuantityWithMark(litres, [markOf(keg)]) : new Quantity(litres);
}
