import { useEffect, useRef, useState } from 'react';
import { followWeight } from '#page/bridge/devices.ts';
import { Input, InputGroup, NumberInput } from '#page/bridge/kit.ts';
import { Mark, Quantity, QuantityWithMark } from '#page/bridge/receipt.ts';
import { EditorFrame, ProductSummary } from '#page/bridge/sale-screens.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { EditorHost } from '../editor-host.tsx';
import { loadPicture } from '../goods-source.ts';
import type { SaleContext } from '../receipt-store.ts';
import { useSubmit } from './use-submit.ts';

type Props = {
  kind: 'weight' | 'mark';
  item: Item;
  /** The code that was scanned, of goods that are both marked and weighed. */
  mark?: string;
  host: EditorHost;
  context: SaleContext;
  onClose: () => void;
};

/** Asks for the weight or the marking code of a product that was chosen without one. */
export function AddWindow({ kind, item, mark, host, context, onClose }: Props) {
  const [weight, setWeight] = useState(0);
  const [code, setCode] = useState('');
  const { submitting, error, submit } = useSubmit();
  const { name, code: number, article, uom, image } = item.imprint;
  const price = item.itemPrice(context);
  const quantity = new Decimal(weight);
  const stopWeighing = useRef(() => {});
  const isWeighed = kind === 'weight' && hasPackaging(item.imprint.packagingType, PackagingType.Weight);

  useEffect(() => {
    if (isWeighed) stopWeighing.current = followWeight(setWeight);
    return () => stopWeighing.current();
  }, [isWeighed]);

  /** The cashier knows better than the scales. */
  function typeWeight(value: number) {
    stopWeighing.current();
    setWeight(value);
  }

  async function save() {
    if (kind === 'mark') await host.addMark(item, cyrillicToLatin(code.trim()));
    else if (weight <= 0) throw new Error(salePageTxt('add.weight-missing'));
    else {
      const marks = mark ? [Mark.from(mark)] : [];
      await host.add(item, mark ? new QuantityWithMark(quantity, marks) : new Quantity(quantity));
    }
    onClose();
  }

  return (
    <EditorFrame
      mode="add"
      amount={toKopecks(kind === 'mark' ? price : price.times(quantity))}
      canDelete={false}
      submitting={submitting}
      error={error}
      onCancel={onClose}
      onDelete={() => {}}
      onSubmit={() => void submit(save)}
    >
      <ProductSummary
        name={name}
        code={number}
        article={article}
        unit={uom}
        price={toKopecks(price)}
        imageSrc={image?.miniature}
        loadImage={loadPicture}
        truncateName
      />
      {kind === 'mark' ? (
        <InputGroup
          name="mark"
          label={salePageTxt('add.mark')}
          description={salePageTxt('add.mark-hint')}
          InputComponent={(field) => (
            <Input {...field} inputSize="large" autoFocus dataTestId="mark-input" value={code} onChange={setCode} />
          )}
        />
      ) : (
        <InputGroup
          name="weight"
          label={salePageTxt('add.weight', { unit: uom ?? '' })}
          InputComponent={(field) => (
            <NumberInput.Quantity
              {...field}
              inputSize="large"
              fractional
              emptyZero
              autoFocus
              placeholder="0"
              max={CONSTANTS.maxQuantity}
              dataTestAttr="input-for-weight"
              value={weight}
              onChange={typeWeight}
            />
          )}
        />
      )}
    </EditorFrame>
  );
}
