/*
 * Edits the codes and the weight of a position that already exists, with no submit of its own. On
 * opening it copies the given weight into the shared $weight store, and from then on each change
 * there goes to onChangeWeight, while changed codes go to onChangeMarks. An added code moves the
 * focus to the weight field.
 */
import { useLayoutEffect } from 'react';
import { marksService } from '#shared/domain/marks/service.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { MarksEditor, type MarksEditorProps } from '../MarksEditor.tsx';
import { AddWeightAssortment, type WeighedAssortment } from './AddWeightAssortment.tsx';
import { $weight, focusWeightEv, setDisableInputWeight, setWeight } from './add-weight.ts';

type Props = Omit<MarksEditorProps, 'uom' | 'onChange' | 'onAddMark'> & {
  assortment: WeighedAssortment;
  stock?: number;
  /** In the product's unit. */
  weight: string;
  quantityError?: string;
  onChangeMarks?: MarksEditorProps['onChange'];
  onChangeWeight?: (weight: string) => void;
};

/** The code and the weight of a position. */
export function EditMarkedWeightAssortment(props: Props) {
  const { assortment, stock, weight, quantityError, onChangeMarks, onChangeWeight, ...editor } = props;
  const { marks = [], allowDeleteReceiptPositions, onFocus, onBlur } = editor;
  // The effect below runs once, so it needs the ref to call the handler of the latest render.
  const latest = useLatest(onChangeWeight);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog begins with what it opens with
  useLayoutEffect(() => {
    // Watching starts before the weight is set, so onChangeWeight also hears the opening weight
    // unless it is empty like the store.
    const stop = $weight.updates.watch((changed) => latest.current?.(changed));
    setWeight(weight);
    // Only the first code is asked. If it tells a weight, the field is locked, but the weight
    // shown stays the one given.
    if (marksService.getWeight(marks[0]?.value ?? '')) setDisableInputWeight(true);
    return () => {
      // The store outlives this dialog, and the next one's weights must not reach this handler.
      stop();
      setDisableInputWeight(false);
    };
  }, []);

  return (
    <>
      <MarksEditor
        {...editor}
        uom={assortment.uom}
        packagingType={assortment.packagingType}
        onChange={onChangeMarks}
        onAddMark={focusWeightEv}
      />
      <AddWeightAssortment
        assortment={assortment}
        stock={stock}
        autoFocus={false}
        isKnown
        quantityError={quantityError}
        allowDeleteReceiptPositions={allowDeleteReceiptPositions}
        onFocus={onFocus}
        onBlur={onBlur}
      />
    </>
  );
}
