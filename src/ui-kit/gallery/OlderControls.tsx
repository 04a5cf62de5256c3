/*
 * Draws the older controls of the kit with sample data, in three components that each keep their
 * own state and share none. A control that needs to react, such as a switch or a radio, reads its
 * value from that state and writes it back through its handler, while many others get fixed props
 * and empty handlers. Several modules export the same names, so the imports rename them: plain
 * Button is the legacy one and KitButton the current one, Flex is the current layout and Column
 * the legacy one, and ErrorBand and SyncAlert are exported as ErrorHeader and Alert.
 */
import { useState } from 'react';
import { Button as KitButton } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { pictures } from '../images/pictures.ts';
import { Alert } from '../legacy/components/Alert.tsx';
import { Button } from '../legacy/components/Button.tsx';
import { ButtonSelector } from '../legacy/components/ButtonSelector.ts';
import { ButtonSlider } from '../legacy/components/ButtonSlider.tsx';
import { ButtonWithInfo } from '../legacy/components/ButtonWithInfo.tsx';
import { DescriptionEditButton } from '../legacy/components/DescriptionEditButton.tsx';
import { ElectronicCheckEditButton } from '../legacy/components/ElectronicCheckEditButton.tsx';
import { ErrorHeader as ErrorBand } from '../legacy/components/ErrorBand.tsx';
import { ErrorHeader } from '../legacy/components/ErrorHeader.tsx';
import { Header } from '../legacy/components/Header.tsx';
import { Preloader } from '../legacy/components/Preloader.tsx';
import { RadioButton, RadioGroup } from '../legacy/components/RadioButton.tsx';
import { RemoveButton } from '../legacy/components/RemoveButton.tsx';
import { Alert as SyncAlert } from '../legacy/components/SyncAlert.tsx';
import { LEGACY_ICONS } from '../legacy/primitives/icons.tsx';
import {
  Flex as Column,
  Icon,
  IconButton,
  type LegacyIconName,
  Loader,
  PageHeader,
  SelectedFolder,
  Spinner,
  StepButton,
  Tag,
  Text,
} from '../legacy/primitives/index.ts';
import { SearchBar } from '../legacy/search-bar/index.ts';
import { EmptyProductList, FolderList, ProductList, type ProductView, TileView } from '../widgets/assortment/index.ts';
import { SubHeaderLightbox, SwitchWithDescription, TextWithIcon } from '../widgets/small/index.ts';
import { QrCode } from '../widgets/small/QrCode.tsx';
import { galleryTxt } from './texts.ts';

/**
 * Builds twelve products whose fields vary by remainders, so that different mixes of short, long
 * and absent values meet in one list. Index 0 gets the long name, the long price, a favorite mark
 * and two attributes but no information; index 1 gets the short name and price, information 00001
 * and no attributes. The stock equals the index, and the handlers in Assortment rely on that to
 * find a product's row.
 */
const makeGoods = (): ProductView<{ stock: number }>[] =>
  Array.from({ length: 12 }, (_, index) => ({
    id: String(index),
    name: index % 3 ? galleryTxt('goods') : galleryTxt('long'),
    price: index % 4 ? '89,00' : '12 345 678,90',
    favorite: index % 5 === 0,
    information: index % 2 ? `0000${index}` : undefined,
    attributes: index % 3 ? undefined : [galleryTxt('piece'), galleryTxt('metre')],
    originalObject: { stock: index },
  }));

/**
 * The icon grid comes from the keys of LEGACY_ICONS, so an icon added there shows up here without
 * an edit. The cast is needed because Object.keys is typed as returning plain strings.
 */
export function OlderControls() {
  // Makes the switch a controlled one: setOn is its handler, and without it the switch would stay
  // at true.
  const [on, setOn] = useState(true);
  return (
    <>
      <PageHeader title={galleryTxt('name')} hasAlerts onMenuClick={() => {}} />
      <Flex gap={16} wrap alignItems="center">
        {(Object.keys(LEGACY_ICONS) as LegacyIconName[]).map((name) => (
          <Column key={name} direction="column" align="center" backgroundColor="transparent">
            <Icon name={name} />
            <Text variant="smallInputLabel">{name}</Text>
          </Column>
        ))}
      </Flex>
      <Flex gap={16} wrap alignItems="center">
        <IconButton icon="close" />
        <IconButton icon="arrowLeft" />
        <IconButton icon="edit" variant="danger" aria-label={galleryTxt('price')} />
        <Loader />
        <Spinner />
        <Flex width={120}>
          <Tag tag={galleryTxt('goods')} />
        </Flex>
        <StepButton>{galleryTxt('pay')}</StepButton>
        <StepButton size="big" view="secondary">
          {galleryTxt('cancel')}
        </StepButton>
        <TextWithIcon iconName="cash">{galleryTxt('price')}</TextWithIcon>
      </Flex>
      <SwitchWithDescription
        dataAttr="print"
        checked={on}
        handle={setOn}
        label={galleryTxt('switch')}
        description={galleryTxt('description')}
      />
      <SubHeaderLightbox amount="1234567,8">{galleryTxt('price')}</SubHeaderLightbox>
      <QrCode qrCodeSrc={pictures['bonus-black.svg']} />
    </>
  );
}

/**
 * Controls with two looks are mapped over true and false, which shows both at once without any
 * state. The legacy buttons come from three types times two outlines, six in all, and the key
 * joins both parts, as in primaryfalse, because the type alone would repeat among siblings.
 */
export function OlderParts() {
  // Holds which of list, tree and tile is active. The name serves as key, label and icon at once,
  // and its index picks the position: 0 is left, 1 has none, 2 is right.
  const [mode, setMode] = useState<LegacyIconName>('list');
  // The id of the checked radio button; comparing it with each id keeps exactly one of the two
  // checked.
  const [kind, setKind] = useState('EARN');
  // Shared by three buttons that differ in what is added to it: enabled with a value, enabled
  // without one, and a value without enabled. The const assertion keeps the image names as literal
  // types instead of widening them to string.
  const cashier = {
    name: galleryTxt('name'),
    imgActive: 'payment-cashier_a.svg',
    imgInactive: 'payment-cashier.svg',
    onClick: () => {},
  } as const;
  // Spread before isActive into the edit buttons, and alone into the remove button, so they all
  // get the same tab stop and an empty click handler.
  const press = { tabIndex: 0, onClick: () => {} };
  return (
    <>
      <Header active onMenuClick={() => {}}>
        {galleryTxt('name')}
      </Header>
      <ErrorBand text={`${galleryTxt('message')} ${galleryTxt('message')}`} />
      <ErrorHeader
        text={galleryTxt('message')}
        actionButton={<KitButton view="transparent-light">{galleryTxt('add')}</KitButton>}
      />
      <Alert message={galleryTxt('message')} />
      <SyncAlert>{galleryTxt('message')}</SyncAlert>
      <Flex gap={16} wrap alignItems="center">
        <ButtonWithInfo {...cashier} enabled tabIndex={0} value="Константинопольская А. П." />
        <ButtonWithInfo {...cashier} enabled tabIndex={0} />
        <ButtonWithInfo {...cashier} value="120" />
        <div>
          {(['list', 'tree', 'tile'] as const).map((name, index) => (
            <ButtonSelector
              key={name}
              aria-label={name}
              active={mode === name}
              position={([`left`, undefined, 'right'] as const)[index]}
              onClick={() => setMode(name)}
            >
              <Icon name={name} />
            </ButtonSelector>
          ))}
        </div>
        <div>
          {[true, false].map((active) => (
            <ButtonSelector
              key={String(active)}
              active={active}
              theme="blue"
              size="big"
              position={active ? 'left' : 'right'}
            >
              {galleryTxt('pay')}
            </ButtonSelector>
          ))}
        </div>
        {[true, false].map((isActive) => (
          <Flex key={String(isActive)}>
            <DescriptionEditButton {...press} isActive={isActive} />
            <ElectronicCheckEditButton {...press} isActive={isActive} />
          </Flex>
        ))}
        <RemoveButton {...press} />
        <RadioGroup>
          {['EARN', 'SPEND'].map((id) => (
            <RadioButton key={id} id={id} label={id} checked={kind === id} onChange={() => setKind(id)} />
          ))}
        </RadioGroup>
      </Flex>
      <Flex gap={16} wrap alignItems="center">
        {(['primary', 'secondary', 'danger'] as const).flatMap((type) =>
          [false, true].map((outline) => (
            <Button key={`${type}${outline}`} type={type} outline={outline}>
              {type}
            </Button>
          )),
        )}
        <ButtonSlider side="left" />
        <ButtonSlider side="right" disabled />
        <Preloader loading />
      </Flex>
    </>
  );
}

/**
 * Shows the same goods as rows and as tiles. Both views receive one goods object, so they share
 * the products, the folders and the click handler, while the active row number goes to ProductList
 * alone.
 */
export function Assortment() {
  // Feeds the text back into the search bar only; the lists below don't depend on it.
  const [search, setSearch] = useState('');
  // A row number that counts from the top of the column, not from the first product. It starts at
  // 3, which is product 0 plus the offset of 3. In the search bar ArrowDown adds 1, ArrowUp takes
  // 1 away, and another key adds 0.
  const [active, setActive] = useState(3);
  // The function itself is passed, not its result, so React calls it for the first state and later
  // renders keep the same array and the same original objects.
  const [assortments] = useState(makeGoods);
  const folders = (['goods', 'long'] as const).map((key) => ({ id: key, name: galleryTxt(key) }));
  const goods = {
    assortments,
    assortmentsOriginal: assortments.map((item) => item.originalObject),
    // Marks just the product with index 2, so one sold-out item stands among the available ones.
    checkOutOfStock: ({ stock }: { stock: number }) => stock === 2,
    // Turns a product into its row number: stock 4 gives row 7. The 3 must stay equal to
    // positionOffset below, and it matches the one selected folder and two folders placed above
    // the products.
    assortmentClicked: ({ stock }: { stock: number }) => setActive(stock + 3),
    updateFavorite: () => {},
    folders,
    selectFolder: () => {},
  };
  // Both columns take the same size, so rows and tiles can be compared; the first one also scrolls
  // when its content is taller.
  const [width, height] = [620, 560];
  return (
    <Flex gap={16}>
      <div style={{ width, height, overflow: 'auto' }}>
        <SearchBar
          value={search}
          placeholder={galleryTxt('hint')}
          doSearch={() => {}}
          onChange={setSearch}
          onKeyDown={({ key }) => setActive((row) => row + Number(key === 'ArrowDown') - Number(key === 'ArrowUp'))}
        />
        <SelectedFolder name={galleryTxt('goods')} goPreviousFolder={() => {}} />
        <FolderList folders={folders} selectFolder={() => {}} />
        <ProductList
          {...goods}
          getAvailable={({ stock }) => <Text variant="inputInfo">{stock}</Text>}
          loadImage={async () => null}
          active={active}
          positionOffset={3}
        />
      </div>
      <div style={{ width, height }}>
        <TileView {...goods} />
      </div>
      <EmptyProductList allowCreateAssortment onCreateAssortment={() => {}} />
    </Flex>
  );
}
