/*
 * Shows the choice of a card kind in a lightbox: the chosen kind goes straight to `onSelect`,
 * while the arrow and the lightbox's own closing both lead to `onClose`.
 */
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { paymentTxt } from '../texts.ts';
import { CardSelector } from './CardSelector.tsx';
import type { CardType } from './card-type.ts';

type Props = { onClose: () => void; onSelect: (cardType: CardType) => void };

export function SelectCardDialog({ onClose, onSelect }: Props) {
  // Nothing here closes the dialog after a choice: that is left to `onSelect`.
  return (
    <Lightbox
      id="modal"
      title={paymentTxt('select-card.title')}
      fullWidth
      fullHeight
      actionButton={<IconButton icon="arrowLeft" tabIndex={0} onClick={() => onClose()} />}
      onClose={onClose}
    >
      <CardSelector onSelect={onSelect} />
    </Lightbox>
  );
}
