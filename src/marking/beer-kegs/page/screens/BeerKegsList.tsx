/*
 * Draws the kegs on tap and asks before one of them is removed. The delete button of a row puts
 * its keg into the state of BeerKegsList, which opens the dialog; confirming clears that state and
 * passes the id to the caller, cancelling only clears it. Nothing is taken out of the list here: a
 * row goes when the caller hands in new kegs. The dialog can also be used by itself, with a title
 * of its own.
 */
import { format } from 'date-fns';
import { useState } from 'react';
import { loadImage } from '#api/page/http-client.ts';
import { splitArray } from '#shared/utils/lists.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Dialog, Flex, IconButton, Text } from '#ui-kit/index.ts';
import { GoodImage } from '#ui-kit/legacy/goods/index.ts';
import { BELOW_LEGACY_MODAL_BASE_Z_INDEX } from '#ui-kit/modal/index.ts';
import { EmptyList } from '#ui-kit/widgets/frames/index.ts';
import { Mark } from '../../../marks-editor/Mark.tsx';
import type { BeerKeg } from '../../keg-dao.ts';
import { beerKegsTxt } from '../../texts.ts';
import styles from './Kegs.module.css';

/**
 * Uses the device's time zone, so 5 March 2024 becomes 05.03.2024. An invalid date makes format
 * throw, which would break the drawing of the row.
 */
const day = (date: Date) => format(date, 'dd.MM.yyyy');

/**
 * Without onDelete the row has no delete button; the dialog shows its keg that way.
 */
type ViewProps = { keg: BeerKeg; onDelete?: (keg: BeerKeg) => void };

/**
 * The expiry date and the note are left out when empty. The label of the delete button joins the
 * title and the note, so that two kegs of one beer can be told apart by ear: "Lager" with the note
 * "left tap" ends in "Lager, left tap", and without a note in "Lager", with no comma left over.
 */
export const BeerKegView = ({ keg, onDelete }: ViewProps) => (
  <Flex gap={16} alignItems="center" className={styles.keg} data-test="beer-keg-item">
    <GoodImage title={keg.title} imageUrl={keg.imgSrc} loadImage={loadImage} />
    <Flex direction="column" gap={4} className={styles.facts}>
      <Text variant="subtitle" dataTestId="beer-keg-title">
        {keg.title}
      </Text>
      <Text variant="body-s" dataTestId="beer-keg-open">
        {beerKegsTxt('beer-kegs-list.open-date-label')} {day(keg.open)}
      </Text>
      {keg.expired && (
        <Text variant="body-s" dataTestId="beer-keg-expired">
          {beerKegsTxt('beer-kegs-list.expiration-date-label')} {day(keg.expired)}
        </Text>
      )}
      {keg.note && (
        <Text variant="caption-s" className={styles.note} dataTestId="beer-keg-note">
          {keg.note}
        </Text>
      )}
    </Flex>
    {onDelete && (
      <IconButton
        icon={Icons.Delete}
        size="medium"
        dataTestId="beer-keg-delete"
        aria-label={`${beerKegsTxt('beer-kegs-list.confirm-remove-button')}: ${[keg.title, keg.note].filter(Boolean).join(', ')}`}
        onClick={() => onDelete(keg)}
      />
    )}
  </Flex>
);

type DeleteProps = { id: string; title?: string; keg: BeerKeg; onDelete: () => void; onCancel: () => void };

/**
 * It is open for as long as it is drawn, so both callbacks must make the parent stop drawing it. A
 * missing title falls back to the general question about removal. The id also serves as the test
 * id.
 */
export function BeerKegDeleteDialog({ id, title, keg, onDelete, onCancel }: DeleteProps) {
  return (
    <Dialog
      open
      id={id}
      dataTestId={id}
      baseZIndex={BELOW_LEGACY_MODAL_BASE_Z_INDEX}
      closable={false}
      autoFocusable
      overlayClosable
      title={title ?? beerKegsTxt('beer-kegs-list.remove-keg-confirmation-title')}
      okText={beerKegsTxt('beer-kegs-list.confirm-remove-button')}
      okButtonProps={{ testId: 'beer-delete-dialog-confirm', view: 'primary-danger' }}
      onOk={onDelete}
      onCancel={onCancel}
      cancelButton={
        <Button view="secondary" size="medium" testId="beer-delete-dialog-cancel" onClick={onCancel}>
          {beerKegsTxt('beer-kegs-list.do-not-remove-button')}
        </Button>
      }
    >
      <Flex direction="column" gap={16}>
        <BeerKegView keg={keg} />
        <Text>
          {beerKegsTxt('beer-kegs-list.mark-code-label')}{' '}
          <Mark mark={keg.markCode} data-test="beer-delete-dialog-mark" />
        </Text>
      </Flex>
    </Dialog>
  );
}

export const BeerKegsEmptyList = () => (
  <EmptyList
    dataTestId="beer-kegs-empty"
    title={beerKegsTxt('beer-kegs.empty-list-message')}
    hint={beerKegsTxt('beer-kegs.empty-list-hint')}
  />
);

/**
 * Here onDelete gets an id, and only after the cashier has confirmed.
 */
type ListProps = { kegs: readonly BeerKeg[]; onDelete: (id: string) => void };

export function BeerKegsList({ kegs, onDelete }: ListProps) {
  // Holds the keg itself rather than its id, so the open dialog goes on showing it even if the
  // list is reloaded without it meanwhile.
  const [doomed, setDoomed] = useState<BeerKeg>();
  const forget = () => setDoomed(undefined);
  return (
    <>
      <Text variant="header3">{beerKegsTxt('beer-kegs-list.kegs-on-tap-title')}</Text>
      {kegs.length === 0 && <BeerKegsEmptyList />}
      <div className={styles.columns}>
        {splitArray(kegs, 2).map((column, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay where they are
          <Flex key={index} direction="column" gap={16}>
            {column.map((keg) => (
              <BeerKegView key={keg.id} keg={keg} onDelete={setDoomed} />
            ))}
          </Flex>
        ))}
      </div>
      {doomed && (
        <BeerKegDeleteDialog
          id="modal"
          keg={doomed}
          onCancel={forget}
          onDelete={() => {
            // The dialog goes first, so it closes even if the caller's onDelete throws. The doomed
            // keg of this drawing stays readable after the state is cleared, which the next line
            // relies on.
            forget();
            onDelete(doomed.id);
          }}
        />
      )}
    </>
  );
}
