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
  /** Returned beer gets no code, unless it was prepaid; that of its sale stays. */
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

/** Whether a position was poured from this keg. One that was taken off and connected again has its old code. */
export const isPouredFrom = ({ id, markCode }: Pick<BeerKeg, 'id' | 'markCode'>, counter: Counter): boolean =>
  markCode === NO_CODE ? id === kegOf(counter)?.id : counter.marks.some(({ value }) => value === markCode);

/** What was poured, in litres, with its keg. That of an edited position stays until another is chosen, and may be gone. */
export function newQuantity({ count, pack, keg, counter, isMarked }: Poured): Counter {
  // What is left may fill a part of a glass: stock and receipt know thousandths of a litre.
  const litres = new Decimal(count).times(pack?.quantity ?? 1).round(3);
  const isOther = isMarked && keg && counter && !isPouredFrom(keg, counter);
  if (counter && counter.marks.length > 0 && !isOther) {
    return new QuantityWithMark(litres, counter.marks, kegOf(counter));
  }
  if (!isMarked || !keg) return new Quantity(litres);
  return new QuantityWithMark(litres, [markOf(keg)], { id: keg.id, note: keg.note });
}
