/*
 * Draws the form that describes a keg after its code has been dealt with. The fields keep nothing
 * themselves: each change goes straight into createKegStore and comes back as the value, so
 * onSubmit needs no arguments. The save button and the Enter handler lead to the same onSubmit.
 * Error texts wait for isTried, so a fresh form shows none.
 */
import { finishByEnter } from '#shared/page/finish-by-enter.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Flex, Input, InputGroup, Modal, NumberInput, Text, useMaskedInput } from '#ui-kit/index.ts';
import type { FRCheckStatus } from '#ui-kit/widgets/mark-status.ts';
import { createKegStore, isDayOver, isNoDay, isVolumeMissing } from '../../create-keg-store.ts';
import { beerKegsTxt } from '../../texts.ts';
import { ShowValidationStatus } from './pieces.tsx';

const digit = /\d/;
/**
 * Ten places, two of them fixed dots: 5 March 2026 reads 05.03.2026. The mask looks at digits
 * only, so 99.99.2026 fits it as well; isNoDay has to catch such a day. Being outside the
 * component, it is the same object at each drawing.
 */
const DAY = { mask: [digit, digit, '.', digit, digit, '.', digit, digit, digit, digit] };
/**
 * The upper limit given to the volume field, in litres.
 */
const MOST_LITRES = 9999;

type Props = { onClose: () => void; onSubmit: () => void };

/** What the code doesn't tell: how much is in the keg, until when it is good, and where it stands. */
export function SetKegDescription({ onClose, onSubmit }: Props) {
  // The checks run on the current keg at each drawing, so once isTried is set a message goes as
  // soon as its field is put right. For the date, a day that doesn't exist is reported before one
  // that is over, never both together.
  const { keg, product, isTried } = useSelector(createKegStore, (state) => state);
  // A ref that puts the mask on the one input it is given to, the expiry date.
  const day = useMaskedInput(DAY);
  // After a failed save CreateKeg looks for the elements keg-volume and keg-expired to move the
  // focus there, so these two names must change in both places or in neither. The note is not
  // among the fields it goes to.
  return (
    <Modal
      open
      dataTestId="setKegDescription"
      title={beerKegsTxt('create-keg.title')}
      okText={beerKegsTxt('create-keg.save-button')}
      onOk={onSubmit}
      onClose={onClose}
      options={{
        closable: true,
        actionButton: null,
        cancelButton: null,
        autoFocusable: true,
        containerProps: { onKeyDown: finishByEnter(onSubmit) },
      }}
    >
      <Flex direction="column" gap={24}>
        <Flex direction="column" gap={8}>
          <Text variant="header3">{product?.name}</Text>
          <ShowValidationStatus mark={keg.mark} frStatus={keg.validationStatus as FRCheckStatus} />
        </Flex>
        <Flex gap={24}>
          <InputGroup
            name="keg-volume"
            label={beerKegsTxt('create-keg.volume-label')}
            errorText={isTried && isVolumeMissing(keg) && beerKegsTxt('create-keg.volume-missing')}
            InputComponent={(field) => (
              <NumberInput.Quantity
                {...field}
                inputSize="large"
                fractional
                emptyZero
                autoFocus
                max={MOST_LITRES}
                value={keg.volume}
                onChange={(volume) => createKegStore.change({ volume })}
                addOnRight={beerKegsTxt('create-keg.litres')}
              />
            )}
          />
          <InputGroup
            name="keg-expired"
            label={beerKegsTxt('create-keg.expired-label')}
            errorText={
              isTried &&
              ((isNoDay(keg) && beerKegsTxt('create-keg.no-such-day')) ||
                (isDayOver(keg) && beerKegsTxt('create-keg.day-over')))
            }
            InputComponent={(field) => (
              <Input
                {...field}
                ref={day}
                inputSize="large"
                inputMode="numeric"
                placeholder="__.__.____"
                value={keg.expired}
                onChange={(expired) => createKegStore.change({ expired })}
              />
            )}
          />
        </Flex>
        <InputGroup
          name="keg-note"
          label={beerKegsTxt('create-keg.note-label')}
          description={beerKegsTxt('create-keg.note-hint')}
          InputComponent={(field) => (
            <Input
              {...field}
              inputSize="large"
              maxLength={100}
              value={keg.note}
              onChange={(note) => createKegStore.change({ note })}
            />
          )}
        />
      </Flex>
    </Modal>
  );
}
