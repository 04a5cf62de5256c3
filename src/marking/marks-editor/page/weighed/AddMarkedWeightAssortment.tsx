/*
 * Joins the code dialog and the weight field under one button. Codes go to $marks and the weight
 * to $weight, and submit reads both, whether it comes from the editor, from Enter in the weight
 * field or from the button. An added code moves the focus on to the weight.
 */
import { useUnit } from 'effector-react';
import { useLayoutEffect } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { ModalSubmitButton } from '#ui-kit/legacy/dialogs/index.ts';
import { AddMarkedAssortment, type AddMarkedProps } from './AddMarkedAssortment.tsx';
import { AddWeightAssortment } from './AddWeightAssortment.tsx';
import { type MarkedWeight, submit, submitFx } from './add-marked-weight.ts';
import { focusWeightEv } from './add-weight.ts';
import { addAssortmentTxt } from './texts.ts';

/**
 * The handlers left out are set here, and onSubmit returns with the weight as its second argument.
 */
type Props = Omit<AddMarkedProps, 'onAddMark' | 'onSubmit' | 'doSubmit'> & {
  onSubmit: (marks: MarkedWeight['marks'], quantity: MarkedWeight['quantity']) => void | Promise<void>;
};

/** Asks for the code and the weight of a product. */
export function AddMarkedWeightAssortment({ quantityError, onSubmit, ...marked }: Props) {
  const { assortment, stock, price, allowDeleteReceiptPositions } = marked;
  const isSubmitting = useUnit(submitFx.pending);
  const latest = useLatest(onSubmit);
  useLayoutEffect(() => {
    // Runs the handler of the latest render, and its promise keeps isSubmitting true until it
    // settles.
    submitFx.use(async ({ marks, quantity }) => latest.current(marks, quantity));
  }, [latest]);

  // Passing a doSubmit of its own makes AddMarkedAssortment hide its total, error and button, so
  // each appears once, from the parts below.
  return (
    <div className="add-marked-weight-assortment">
      <AddMarkedAssortment {...marked} onAddMark={focusWeightEv} doSubmit={submit} />
      <AddWeightAssortment
        assortment={assortment}
        stock={stock}
        autoFocus={false}
        quantityError={quantityError}
        price={price}
        allowDeleteReceiptPositions={allowDeleteReceiptPositions}
        doSelectQuantity={submit}
      />
      <ModalSubmitButton
        id="add-weight-marked-assortment-ui/add"
        tabIndex={-1}
        disabled={isSubmitting}
        onClick={() => submit()}
      >
        {addAssortmentTxt('add-marked-weight-assortment.add-button')}
      </ModalSubmitButton>
    </div>
  );
}
