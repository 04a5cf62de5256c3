/*
 * Edits a draft of one position: codes, quantity, part of a pack, price and discount are kept in
 * local state, and the receipt stays as it is until `save`. From the draft, `edited` builds a
 * counter, which gives both the amounts on screen and what is saved. Marked pieces, marked goods
 * by weight and goods without codes each get their own input. Saving, going on to the next scan
 * and leaving share one `save`, so the same checks hold for all three.
 */
import { useEffect, useState } from 'react';
import { addWeight, EditMarkedWeightAssortment, MarksEditor } from '#marking/marks-editor/page/index.ts';
import { Quantity } from '#receipt/counters.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { PriceDiscountTotal } from '#screens/sale/index.ts';
import { EditorFrame, ProductSummary } from '#screens/sale/receipt-editor/index.ts';
import { discountFromField, isPaid, positionAmounts } from '#screens/sale/receipt-editor/plugins/pricing/amounts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { InputGroup, NumberInput } from '#ui-kit/index.ts';
import { Refusal } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { editedCounter } from '../edited-counter.ts';
import type { EditorHost } from '../editor-host.tsx';
import { loadPicture } from '../goods-source.ts';
import { markRules } from '../mark-rules.ts';
import type { SaleContext } from '../receipt-store.ts';
import { type Editable, pricingOf } from '../row-price.ts';
import { useLeave, useNext, useSubmit } from './use-submit.ts';

type Props = {
  row: Editable;
  /** The code that is meant. */
  mark?: string;
  /** The price is to be put right. */
  isPriceMeant?: true;
  receipt: Receipt;
  host: EditorHost;
  context: SaleContext;
  onClose: () => void;
};

/** A position of weighed or marked goods: its codes and how they were checked, its quantity, price and discount. */
export function PositionWindow({ row, mark, isPriceMeant, receipt, host, context, onClose }: Props) {
  const { counter, item, pack } = row;
  // The codes as they were at opening, kept unchanged: `editedCounter` gets them beside the
  // present ones, and leaving uses them to tell which codes are new.
  const [opened] = useState(() => counter.marks.map(({ value }) => value));
  const [codes, setCodes] = useState<readonly string[]>(opened);
  const [typed, setQuantity] = useState(row.quantity);
  /** How much of the one pack is sold; absent for whole ones. */
  const [part, setPart] = useState(counter.kind === 'QuantityWithMark' ? row.quantity.toNumber() : undefined);
  const { price: firstPrice, discount: firstDiscount, isFixed } = pricingOf(receipt, row);
  // The price is stored along with what it is for, a part or not, so that it can be converted when
  // that changes.
  const [own, setPrice] = useState({
    price: firstPrice,
    isOfPart: part !== undefined,
    isPaidPrice: row.isPaidPrice,
  });
  // A row without a discount starts at zero here; whether the field is shown depends on
  // `firstDiscount` instead.
  const [discount, setDiscount] = useState(firstDiscount ?? ZeroDiscount);
  const { submitting, error, submit } = useSubmit();

  const { name, code, article, uom, image, packagingType } = item.imprint;
  const isWeighed = hasPackaging(packagingType, PackagingType.Weight);
  const hasCodes = counter.kind !== 'Quantity';
  const isCounted = hasCodes && !isWeighed;
  // A part as large as the pack is no part: with a pack of 20, 5 is one and 20 is not. Without a
  // pack there is none either.
  const isPart = isCounted && part !== undefined && (pack?.quantity.gt(part) ?? false);

  // A row that holds whole packs has a pack's price, else an item's.
  const isPartNow = isCounted ? isPart : own.isOfPart;
  // Converts only if the mode differs from the one the price was entered in. A pack of 20 at 2000,
  // now sold in part, gives 2000 / 20 = 100; a price of 100 entered for a part gives 100 × 20 =
  // 2000 for the whole. `own.price` itself stays as it was, so switching to and fro adds no
  // rounding errors.
  const inPack = isPartNow === own.isOfPart ? 1 : (pack?.quantity ?? 1);
  const price = isPartNow ? own.price.div(inPack) : own.price.times(inPack);
  // Takes the row as an argument because it runs twice: on the rendered row for display, and on
  // the current one when saving, so that the counter of that moment is the base.
  const edited = (now: Editable) => {
    if (now.counter.kind === 'Quantity') return new Quantity(typed);
    // Marked pieces sold as whole packs pass no quantity along; the typed one is for goods by
    // weight.
    const quantity = isCounted ? (isPart ? new Decimal(part) : undefined) : typed;
    return editedCounter(now.counter, { opened, codes, quantity });
  };
  const { quantity } = edited(row);
  const { subtotal, total } = positionAmounts({ counter: { quantity }, price, discount });

  const isMarkMissing = hasCodes && codes.length === 0;
  // Both refusals come before the host is called, so a draft without codes or with a zero quantity
  // leaves the receipt untouched.
  const save = () =>
    submit(async () => {
      if (isMarkMissing) throw new Refusal(salePageTxt('add.mark-missing'));
      if (quantity.lte(0)) throw new Refusal(salePageTxt('add.weight-missing'));
      // The price written is the converted one, which fits the present mode rather than the one in
      // which it was typed. The discount goes along only for an `OfflinePosition`.
      await host.update(row.id, (now) => ({
        price,
        isPaidPrice: own.isPaidPrice,
        ...(now.kind === 'OfflinePosition' && { discount }),
        counter: edited(now),
      }));
      onClose();
    });
  useNext(host, save);
  const leave = useLeave(save, onClose);

  const remove = () =>
    submit(async () => {
      // Passes on the code that the window was opened for, if there is one, so the host knows
      // which was meant.
      await host.remove(row.id, mark);
      onClose();
    });

  // The code is there: what may have to be changed is the weight.
  useEffect(() => {
    if (isWeighed && opened.length > 0) addWeight.focusWeightEv();
  }, [isWeighed, opened]);

  // Lets codes of the row keep the results of their checks in the editor; a code entered since
  // then is not found here and starts as `INITIAL`.
  const known = new Map(counter.marks.map((mark) => [mark.value, mark]));
  // The row's id goes to `markRules` as well, since this position is itself part of the receipt.
  const editor = {
    ...markRules(context, receipt, item, row.id),
    refusalOf: (entered: string) => host.refusalOf(item, entered),
    marks: codes.map((value) => known.get(value) ?? { value, status: 'INITIAL' }),
    marksInPosition: new Set(known.keys()),
    maxStockQuantity: host.limitOf(item, row)?.toNumber(),
    leftByCode: (marked: string) => host.limitByCode(item, marked),
    onOtherScan: (scanned: string, entered: readonly string[]) => host.addOther(item, scanned, entered, isPart),
  };
  // On cancelling, only added codes are counted: opened with A and B, now holding B and C, gives
  // 1. Removed codes and a changed price or weight do not enter into the number.
  return (
    <EditorFrame
      mode="edit"
      amount={toKopecks(total)}
      canDelete
      submitting={submitting}
      error={error}
      onCancel={() => void leave(name, codes.filter((code) => !opened.includes(code)).length)}
      onDelete={() => void remove()}
      onSubmit={() => void save()}
    >
      <ProductSummary
        name={name}
        code={code}
        article={article}
        unit={uom}
        price={toKopecks(price)}
        imageSrc={image?.miniature}
        loadImage={loadPicture}
        truncateName
      />
      <div data-receipt-editor-delete-hotkey="">
        {isCounted && (
          <MarksEditor
            {...editor}
            lookedFor={mark}
            otpCounterInitialValue={part ?? pack?.quantity.toNumber()}
            onChange={(marks) => setCodes(marks.map(({ value }) => value))}
            onPartialQtyChange={setPart}
          />
        )}
        {hasCodes && isWeighed && (
          <EditMarkedWeightAssortment
            {...editor}
            assortment={{ ...item.imprint, isBundle: item.isBundle }}
            weight={row.quantity.toFixed()}
            onChangeMarks={(marks) => setCodes(marks.map(({ value }) => value))}
            onChangeWeight={(weight) => setQuantity(new Decimal(weight || 0))}
          />
        )}
        {!hasCodes && (
          <InputGroup
            name="quantity"
            label={uom ? salePageTxt('edit.quantity-in', { unit: uom }) : salePageTxt('edit.quantity')}
            InputComponent={(field) => (
              <NumberInput.Quantity
                {...field}
                inputSize="large"
                fractional={!hasPackaging(packagingType, PackagingType.Piece)}
                emptyZero
                autoFocus={!isPriceMeant}
                max={CONSTANTS.maxQuantity}
                dataTestAttr="input-count"
                value={typed.toNumber()}
                onChange={(value) => setQuantity(new Decimal(value))}
              />
            )}
          />
        )}
      </div>
      <div data-receipt-editor-delete-hotkey="">
        <PriceDiscountTotal
          total={toKopecks(total)}
          fullPositionPrice={toKopecks(subtotal)}
          price={toKopecks(price)}
          allowCustomPrice={!isFixed}
          isPriceMeant={isPriceMeant}
          onPriceChange={(value) => {
            // This `typed` is the new price and hides the quantity of the same name outside.
            const typed = fromKopecks(kopecks(value));
            const isTyped = isPaid(typed, { price, isReturn: !receipt.isDemand });
            // The price is tagged with the mode it was entered in, which the conversion above
            // relies on. Once `isPaidPrice` is true, later changes of the price keep it so.
            setPrice({ price: typed, isOfPart: isPartNow, isPaidPrice: own.isPaidPrice || isTyped });
            // A price that counts as paid drops the discount, which would otherwise be taken off
            // it again.
            if (isTyped) setDiscount(ZeroDiscount);
          }}
          showDiscount={firstDiscount !== undefined && !isFixed}
          discount={discount}
          onDiscountChange={(changed) => setDiscount(discountFromField(changed))}
        />
      </div>
    </EditorFrame>
  );
}
