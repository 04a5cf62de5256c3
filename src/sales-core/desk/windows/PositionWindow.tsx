import { useState } from 'react';
import { InputGroup, NumberInput } from '#page/bridge/kit.ts';
import {
  discountFromField,
  isDiscountWithinLimit,
  positionAmounts,
  Quantity,
  QuantityWithMark,
} from '#page/bridge/receipt.ts';
import {
  demandTxt,
  EditorFrame,
  MarksCheckStatus,
  PriceDiscountTotal,
  ProductSummary,
} from '#page/bridge/sale-screens.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { EditorHost } from '../editor-host.tsx';
import { loadPicture } from '../goods-source.ts';
import type { SaleContext } from '../receipt-store.ts';
import { useSubmit } from './use-submit.ts';

type Props = {
  row: OfflinePosition | OnlinePosition;
  isDemand: boolean;
  host: EditorHost;
  context: SaleContext;
  onClose: () => void;
};

/** A position of weighed or marked goods: what can be changed of it, and how its codes were checked. */
export function PositionWindow({ row, isDemand, host, context, onClose }: Props) {
  const { counter, item } = row;
  const [quantity, setQuantity] = useState(row.quantity);
  const [price, setPrice] = useState(row.price);
  const [discount, setDiscount] = useState<Discount>(row.kind === 'OfflinePosition' ? row.discount : ZeroDiscount);
  const { submitting, error, submit } = useSubmit();

  const { maxPercent } = context.remoteSettings.moneySettings?.discountSettings ?? {};
  const { name, code, article, uom, image, isDiscountProhibited } = item.imprint;
  const { subtotal, discount: taken, total } = positionAmounts({ counter: { quantity }, price, discount });
  const isCounted = counter.kind === 'Marks';

  async function save() {
    if (quantity.lte(0)) throw new Error(salePageTxt('add.weight-missing'));
    const isAllowed = isDiscountWithinLimit(
      row.kind === 'OfflinePosition' ? row.discount : ZeroDiscount,
      { counter: { quantity }, price, discount },
      maxPercent ?? 100,
      { subtotal, discount: taken, total },
    );
    if (total.lt(0) || (!isAllowed && !taken.eq(0))) {
      throw new Error(demandTxt('discount-select-modal.discount-error-message', { maxDiscount: maxPercent ?? 100 }));
    }
    await host.update(row.id, (now) => ({
      price,
      ...(now.kind === 'OfflinePosition' && { discount }),
      ...(now.counter.kind === 'Quantity' && { counter: new Quantity(quantity) }),
      ...(now.counter.kind === 'QuantityWithMark' && {
        counter: new QuantityWithMark(quantity, now.counter.marks),
      }),
    }));
    onClose();
  }

  async function remove() {
    await host.remove(row.id);
    onClose();
  }

  return (
    <EditorFrame
      mode="edit"
      amount={toKopecks(total)}
      canDelete
      submitting={submitting}
      error={error}
      onCancel={onClose}
      onDelete={() => void submit(remove)}
      onSubmit={() => void submit(save)}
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
        <InputGroup
          name="quantity"
          label={uom ? salePageTxt('edit.quantity-in', { unit: uom }) : salePageTxt('edit.quantity')}
          InputComponent={(field) => (
            <NumberInput.Quantity
              {...field}
              inputSize="large"
              fractional
              emptyZero
              autoFocus={!isCounted}
              disabled={isCounted}
              max={CONSTANTS.maxQuantity}
              dataTestAttr="input-count"
              value={quantity.toNumber()}
              onChange={(value) => setQuantity(new Decimal(value))}
            />
          )}
        />
      </div>
      <div data-receipt-editor-delete-hotkey="">
        <PriceDiscountTotal
          total={toKopecks(total)}
          fullPositionPrice={toKopecks(subtotal)}
          price={toKopecks(price)}
          allowCustomPrice={!isDiscountProhibited}
          onPriceChange={(value) => setPrice(fromKopecks(kopecks(value)))}
          showDiscount={row.kind === 'OfflinePosition' && !isDiscountProhibited}
          discount={discount}
          onDiscountChange={(changed) => setDiscount(discountFromField(changed))}
        />
      </div>
      {counter.marks.map((mark) => (
        <MarksCheckStatus.Mark key={mark.value} mark={mark} refund={!isDemand} withErrorDetails />
      ))}
    </EditorFrame>
  );
}
