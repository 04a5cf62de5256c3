/*
 * Draws the older input fields and the older windows. In OlderFields several controls are bound to
 * one state value, so a change in one must appear in the others, which shows at once whether they
 * agree on a value. In OlderWindows a single name decides which window is open, the row of buttons
 * sets it, and the handlers of the windows clear it.
 */
import { useState } from 'react';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { ConfirmDialog, Dialog, Lightbox, Modal, ModalSubmitButton } from '../legacy/dialogs/index.ts';
import { GoodsBlock, ProductCountBar } from '../legacy/goods/index.ts';
import {
  DateInput,
  FieldRow,
  FormInput,
  Input,
  NumericInput,
  Option,
  PhoneInput,
  Select,
} from '../legacy/inputs/index.ts';
import { PercentInput, PriceInput } from '../legacy/number-input/index.ts';
import { IconButton } from '../legacy/primitives/index.ts';
import { QrCodeCarousel } from '../legacy/qr-carousel/QrCodeCarousel.tsx';
import { RadioButton, RadioList, RadioSelector } from '../legacy/radio/index.ts';
import { SubHeaderLightbox } from '../widgets/small/index.ts';
import { galleryTxt } from './texts.ts';

/**
 * The keys serve both as option values and as text keys, so each must exist in the gallery texts.
 * The select and the radio list are built from this one array and therefore offer the same choices
 * in the same order.
 */
const UNITS = ['piece', 'kilogram', 'metre'] as const;

/**
 * The first column holds text and number fields, the second the choices. The two columns are
 * linked through unit and number: picking a unit in the select moves the radio list, and a large
 * number disables a radio button.
 */
export function OlderFields() {
  // Shared by the percent field, the numeric field and the product count bar. Above 50 the count
  // bar gets an error and the sum radio button is disabled: 50 passes, 50.5 does not. The limit of
  // 100 is given to the numeric field only.
  const [number, setNumber] = useState(12.5);
  // Belongs to the price field alone and starts below the maxPrice of 500000 passed to it.
  const [price, setPrice] = useState(123450);
  // Typed as string, not as one of UNITS, because both change handlers read event.target.value,
  // which is a plain string.
  const [unit, setUnit] = useState<string>('piece');
  // Shared by the pair of radio buttons and the selector under them. A number above 50 disables
  // the sum button but leaves this value as it is.
  const [kind, setKind] = useState<'percent' | 'sum'>('percent');
  return (
    <Flex gap={40}>
      <Flex direction="column" gap={16} width={560}>
        <FieldRow id="older-row" fieldName="row" label={galleryTxt('name')} info={galleryTxt('hint')} />
        <FieldRow id="older-wrong" fieldName="wrong" label={galleryTxt('price')} info={galleryTxt('error')} isError />
        <FormInput id="older-big" label={galleryTxt('price')}>
          <Input id="older-big" size="big" defaultValue="1 234,50" />
        </FormInput>
        <Flex gap={16}>
          <Input aria-label="blink" state="blink" />
          <Input aria-label="disabled" disabled defaultValue={galleryTxt('goods')} />
          <DateInput aria-label="date" />
          <PhoneInput aria-label="phone" defaultValue="+79161234567" />
        </Flex>
        <Flex gap={16}>
          <Select aria-label="unit" value={unit} onChange={(event) => setUnit(event.target.value)}>
            {UNITS.map((key) => (
              <Option key={key} value={key}>
                {galleryTxt(key)}
              </Option>
            ))}
          </Select>
          <PercentInput ariaLabel="percent" value={number} onChange={setNumber} />
          <PriceInput ariaLabel="price" value={price} onChange={setPrice} maxPrice={500000} />
        </Flex>
        <NumericInput
          aria-label="number"
          value={number}
          onChange={setNumber}
          fractional
          showStepper
          showMax
          max={100}
        />
        <ProductCountBar
          countProduct={number}
          onChangeCountProduct={setNumber}
          fractional
          showStepper
          uom="л"
          quantityError={number > 50 ? galleryTxt('error') : undefined}
          price="250.00"
          onSelectPrice={() => {}}
        />
      </Flex>
      <Flex direction="column" gap={16} grow>
        <RadioList
          name="unit"
          list={UNITS.map((name) => ({ name, label: galleryTxt(name) }))}
          value={unit}
          onChange={(event) => setUnit(event.target.value)}
        />
        <Flex gap={16}>
          {(['percent', 'sum'] as const).map((id) => (
            <RadioButton
              key={id}
              id={id}
              dataAttr={id}
              label={galleryTxt('price')}
              checked={kind === id}
              disabled={id === 'sum' && number > 50}
              onChange={() => setKind(id)}
            >
              {galleryTxt('description')}
            </RadioButton>
          ))}
        </Flex>
        <RadioSelector
          options={[
            { name: 'percent', value: '%' },
            { name: 'sum', value: galleryTxt('price') },
          ]}
          value={kind}
          onChange={setKind}
        />
        <GoodsBlock count="1,5" price="250,00" title={galleryTxt('goods')} subtitle={galleryTxt('hint')} />
      </Flex>
    </Flex>
  );
}

/**
 * Both modal and back open the same Modal; back only swaps the icon of its close button.
 */
type Opened = 'modal' | 'back' | 'lightbox' | 'dialog' | 'question' | 'qr';
/**
 * Sets the order of the buttons, and each name is also the button's text. The compiler rejects a
 * name outside Opened but doesn't notice a missing one, so a new window has to be added in both
 * places.
 */
const WINDOWS: Opened[] = ['modal', 'back', 'lightbox', 'dialog', 'question', 'qr'];

/**
 * Most windows are mounted only while their name is the opened one, so what they keep inside
 * starts anew each time. ConfirmDialog differs: it stays mounted and is told through show.
 */
export function OlderWindows() {
  // Undefined means that no window is open. One value instead of a flag per window rules out two
  // being open together.
  const [opened, setOpened] = useState<Opened>();
  // Lives outside the modal, so a typed price survives closing and reopening. At 0 the submit
  // button is disabled, since !0 is true; another number enables it.
  const [price, setPrice] = useState(0);
  // Confirming and cancelling both end here, so neither does more than hide the window.
  const close = () => setOpened(undefined);
  return (
    <Flex gap={16}>
      {WINDOWS.map((name) => (
        <Button key={name} onClick={() => setOpened(name)}>
          {name}
        </Button>
      ))}
      {(opened === 'modal' || opened === 'back') && (
        <Modal
          id="modal"
          title={galleryTxt('add')}
          subheader={`${galleryTxt('price')} 1 234 567,89`}
          closeButton
          closeButtonIcon={opened === 'back' ? 'payment-modal-back' : undefined}
          onClose={close}
        >
          <FormInput id="sum" label={galleryTxt('price')}>
            <PriceInput id="sum" autoFocus inputSize="large" value={price} onChange={setPrice} />
          </FormInput>
          <ModalSubmitButton id="submit" tabIndex={-1} disabled={!price} onClick={close}>
            {galleryTxt('pay')}
          </ModalSubmitButton>
        </Modal>
      )}
      {opened === 'lightbox' && (
        <Lightbox
          id="lightbox"
          title={galleryTxt('long')}
          headerBlock={<SubHeaderLightbox amount="1234.5">{galleryTxt('price')}</SubHeaderLightbox>}
          actionButton={<IconButton icon="arrowLeft" onClick={close} />}
          textButton={galleryTxt('pay')}
          onConfirm={close}
          fullWidth
          fullHeight
          closeByOutsideClick
          onClose={close}
        >
          {galleryTxt('message')}
        </Lightbox>
      )}
      {opened === 'dialog' && (
        <Dialog
          title={galleryTxt('question')}
          variant="danger"
          okButton={galleryTxt('remove')}
          cancelButton={galleryTxt('keep')}
          onOk={close}
          onCancel={close}
        >
          {galleryTxt('answer')}
        </Dialog>
      )}
      {opened === 'qr' && (
        <Modal id="qr" title={galleryTxt('pay')} closeButton onClose={close}>
          <QrCodeCarousel qrCodes={[null, null]} completeMessage={galleryTxt('sending')} />
        </Modal>
      )}
      <ConfirmDialog
        show={opened === 'question'}
        message={galleryTxt('question')}
        onRequestClose={close}
        submitCallback={close}
        cancelCallback={close}
      />
    </Flex>
  );
}
