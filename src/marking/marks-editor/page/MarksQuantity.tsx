import { marksTxt } from '../../texts.ts';

type Props = { quantity: number; orderQuantity?: number };

/** How many codes there are, and how many the order wants. */
export function MarksQuantity({ quantity, orderQuantity = 0 }: Props) {
  return (
    <span className="marks-count-label">
      {marksTxt('marks-editor.marking-codes-label')} {quantity}
      {orderQuantity > 0 && marksTxt('marks-editor.order-quantity', { orderQuantity })}
    </span>
  );
}
