/*
 * Collects marking codes for one product and hands them over as a single addition. The codes, the
 * MRC and the partial quantity live in module-level stores, so the editor, the product header and
 * the total all read the same values. MarksEditor writes to these stores, submit gathers them, and
 * submitFx runs the handler that the mounted dialog has put in. When another dialog gives its own
 * doSubmit, this one shows just the product and the editor and leaves submitting to it.
 */
import { useUnit } from 'effector-react';
import { useLayoutEffect, useMemo } from 'react';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { type LoadImage, Text } from '#ui-kit/index.ts';
import { ModalSubmitButton } from '#ui-kit/legacy/dialogs/index.ts';
import type { EditorPack } from '../../judge-mark.ts';
import { ErrorLabel } from '../ErrorLabel.tsx';
import { MarksEditor, type MarksEditorProps } from '../MarksEditor.tsx';
import type { WeighedAssortment } from './AddWeightAssortment.tsx';
import {
  $marks,
  $mrc,
  $partialQuantity,
  type MarkedAddition,
  reset,
  setMarks,
  setMrc,
  setPartialQuantity,
  submit,
  submitFx,
} from './add-marked.ts';
import { SmallCartElement } from './SmallCartElement.tsx';
import { SmallCartElementMarked } from './SmallCartElementMarked.tsx';
import { Total } from './Total.tsx';
import { addAssortmentTxt } from './texts.ts';

/**
 * These props are filled in here from the stores and the assortment, so a caller can't pass them;
 * onSubmit comes back below with another signature.
 */
type Held = 'marks' | 'onChange' | 'onPartialQtyChange' | 'onSubmit' | 'tableView' | 'packagingType' | 'uom';

export type AddMarkedProps = Omit<MarksEditorProps, Held> & {
  assortment: WeighedAssortment;
  /** In kopecks. */
  price: number;
  stock?: number;
  orderPack?: EditorPack;
  /** What else the cashier should know of the quantity. */
  quantityHint?: string;
  quantityError?: string;
  loadImage: LoadImage;
  /**
   * A returned promise keeps submitFx pending, and so the button disabled, until it settles; a
   * rejection ends in tellFailure.
   */
  onSubmit?: (addition: MarkedAddition) => void | Promise<void>;
  /** A part of another dialog, whose submit this is, has neither total nor button. */
  doSubmit?: () => void;
};

/** Asks for the marking codes of a product. */
export function AddMarkedAssortment(props: AddMarkedProps) {
  const {
    assortment,
    stock,
    orderPack,
    quantityHint,
    quantityError,
    loadImage,
    onSubmit,
    doSubmit = submit,
    ...editor
  } = props;
  // Read from editor instead of being taken out of it, so that the spread below still hands them
  // to MarksEditor and findScannedPack.
  const { price, packs = [], partialDisposal, markType, tobaccoMrcControlType } = editor;
  const { name, code, uom, packagingType, image } = assortment;
  const [codes, mrc, partialQuantity, isSubmitting] = useUnit([$marks, $mrc, $partialQuantity, submitFx.pending]);
  // The store keeps bare strings while the editor wants objects; onChange strips them back to
  // values.
  const marks = useMemo(() => codes.map((value) => ({ value, status: 'INITIAL' })), [codes]);
  // The MRC is taken from the first code alone, so further codes don't change it, but removing the
  // first one does.
  const [first = ''] = codes;

  const latest = useLatest(onSubmit);
  useLayoutEffect(() => {
    // The handler is optional: inside the weight dialog nobody passes one, as that dialog has its
    // own submitFx.
    submitFx.use(async (addition) => latest.current?.(addition));
    // The stores outlive the component; without this the next product would open with the codes of
    // the last one.
    return () => reset();
  }, [latest]);
  useLayoutEffect(() => {
    const printed = tobaccoMrcControlType === 'MrcPrice' ? toKopecks(marksService.getMrc(first, markType)) : 0;
    // A zero becomes undefined, which setMrc stores as null, and the total then goes by price.
    setMrc(printed || undefined);
  }, [first, markType, tobaccoMrcControlType]);

  // Two codes of a pack of 10 make 20 items, so at 500 kopecks the total is 10000; a partial
  // quantity of 3 makes it 1500. With an MRC the total is the MRC times the number of codes
  // instead.
  const items = partialQuantity ?? codes.length * (findScannedPack(editor, codes)?.quantity ?? 1);
  const header = { loadImage, price, itemName: name, label: code };
  return (
    <div data-test="add-marked-assortment">
      {hasPackaging(packagingType, PackagingType.Weight) ? (
        <SmallCartElement {...header} imgSrc={image?.miniature} />
      ) : (
        <SmallCartElementMarked
          {...header}
          image={image?.miniature}
          stock={stock}
          orderPack={orderPack}
          partialDisposal={partialDisposal}
          packs={packs}
        />
      )}
      <MarksEditor
        {...editor}
        uom={uom}
        packagingType={packagingType}
        marks={marks}
        onChange={(changed) => setMarks(changed.map(({ value }) => value))}
        onPartialQtyChange={setPartialQuantity}
        onSubmit={() => doSubmit()}
      />
      {quantityHint && <Text variant="caption-s">{quantityHint}</Text>}
      {doSubmit === submit && (
        <>
          <ErrorLabel useSharedUi value={quantityError} />
          <Total>{priceInText(mrc === null ? price * items : mrc * codes.length)}</Total>
          <ModalSubmitButton
            id="add-marked-assortment-ui/add"
            tabIndex={-1}
            disabled={isSubmitting}
            onClick={() => submit()}
          >
            {addAssortmentTxt('add-marked-assortment.add-button')}
          </ModalSubmitButton>
        </>
      )}
    </div>
  );
}
