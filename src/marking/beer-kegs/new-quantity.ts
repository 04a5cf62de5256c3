import { type Counter, kegOf, Mark, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import type { BeerKeg } from './keg-dao.ts';

type Poured = {
  /** Of the pack, or litres. */
  count: number;
  pack?: Pack;
  keg?: Pick<BeerKeg, 'id' | 'note' | 'markCode'>;
  /** Of an edited position. */
  counter?: Counter;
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

/** What was poured, in litres, with its keg. That of an edited position may be gone, and stays what it was. */
export function newQuantity({ count, pack, keg, counter, isMarked }: Poured): Counter {
  const litres = new Decimal(count).times(pack?.quantity ?? 1);
  if (isMarked && counter && counter.marks.length > 0) {
    return new QuantityWithMark(litres, counter.marks, kegOf(counter));
  }
  if (!isMarked || !keg) return new Quantity(litres);
  return new QuantityWithMark(litres, [markOf(keg)], { id: keg.id, note: keg.note });
}
