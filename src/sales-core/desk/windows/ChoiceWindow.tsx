/*
 * Shows the goods that share one scanned code as a column of buttons with name and price, and
 * hands back the one pressed. The first button has the focus and key presses go to `walkButtons`,
 * so the choice can be made without a mouse.
 */
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Button, Flex, Modal } from '#ui-kit/index.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { type FoundByCode, priceOf } from '../goods-source.ts';
import type { SaleContext } from '../receipt-store.ts';

type Props = {
  /**
   * An item may occur only once, since its id is the React key of its button.
   */
  found: readonly FoundByCode[];
  context: SaleContext;
  /**
   * Gets the entry of `found` itself, with all it carries besides the item.
   */
  onChoose: (chosen: FoundByCode) => void;
  onClose: () => void;
};

/** Several goods have the scanned code: the cashier sees which one lies before him. */
export function ChoiceWindow({ found, context, onChoose, onClose }: Props) {
  return (
    <Modal
      open
      title={salePageTxt('code.several')}
      dataTestId="goods-choice"
      onClose={onClose}
      options={{ closable: true, actionButton: null, footer: null, autoFocusable: true }}
    >
      <Flex direction="column" gap={8} onKeyDown={walkButtons}>
        {found.map((one, index) => (
          <Button
            key={one.item.id}
            view="secondary"
            size="medium"
            fullWidth
            autoFocus={index === 0}
            onClick={() => onChoose(one)}
          >
            {`${one.item.name} · ${priceOf(one.item, context)}`}
          </Button>
        ))}
      </Flex>
    </Modal>
  );
}
