import { useState } from 'react';
import { Flex } from '../flex/index.ts';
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
import { galleryTxt } from './texts.ts';

const GOODS: ProductView<{ stock: number }>[] = Array.from({ length: 12 }, (_, index) => ({
  id: String(index),
  name: index % 3 ? galleryTxt('goods') : galleryTxt('long'),
  price: index % 4 ? '89,00' : '12 345 678,90',
  favorite: index % 5 === 0,
  information: index % 2 ? `0000${index}` : undefined,
  attributes: index % 3 ? undefined : [galleryTxt('piece'), galleryTxt('metre')],
  originalObject: { stock: index },
}));
const FOLDERS = [
  { id: 'a', name: galleryTxt('goods') },
  { id: 'b', name: galleryTxt('long') },
];

export function OlderControls() {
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
    </>
  );
}

export function Assortment() {
  const [search, setSearch] = useState('');
  const [active, setActive] = useState(3);
  const goods = {
    assortments: GOODS,
    assortmentsOriginal: GOODS.map((item) => item.originalObject),
    checkOutOfStock: ({ stock }: { stock: number }) => stock === 2,
    assortmentClicked: ({ stock }: { stock: number }) => setActive(stock + 3),
    updateFavorite: () => {},
    folders: FOLDERS,
    selectFolder: () => {},
  };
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
        <FolderList folders={FOLDERS} selectFolder={() => {}} />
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
