/*
 * Shows the goods panel: a header, folders, products and, when there are several pages, a footer.
 * The search state lives in the stores of the model, outside the component. On mount the panel
 * plugs the functions of source into the model's effects, listens to its events and starts the
 * first search; after that it redraws from the stores. Choices go back to the parent through the
 * callbacks in props.
 */
import { clsx } from 'clsx';
import { useUnit } from 'effector-react';
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import type { Item } from '#shared/domain/goods/items.ts';
import { formatInteger } from '#shared/format/number.ts';
import { Notification, Pager } from '#ui-kit/index.ts';
import { EmptyProductList, type ProductView, TileView } from '#ui-kit/widgets/assortment/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';
import styles from './AssortmentSearch.module.css';
import { Assortments, useShownAssortments } from './Assortments.tsx';
import { Folders, openFolder } from './Folders.tsx';
import { Header } from './Header.tsx';
import * as model from './model.ts';
import { Template } from './Template.tsx';

/** Where the panel's products come from, and what becomes of them. */
export type GoodsSource = {
  /**
   * Serves as the handler of findGoodsFx; a rejected promise makes that effect fail.
   */
  find: (query: model.GoodsQuery) => Promise<model.GoodsPage>;
  /** Adds the product of a barcode or marking code; false when there is none. */
  addByCode: (code: string) => Promise<boolean>;
  getAvailable: (product: Item) => ReactNode;
  checkOutOfStock: (product: Item, all: readonly Item[]) => boolean;
  updateFavorite: (product: ProductView<Item>) => void;
  loadImage: (address: string) => Promise<Blob | null>;
};

type Props = {
  source: GoodsSource;
  width: number;
  minWidth: number;
  disablePositions?: boolean;
  alerts: boolean;
  allowCreateAssortment?: boolean;
  showMainMenu: () => void;
  createAssortment?: () => void;
  onChoose: (product: Item) => void;
  /** Enter, with nothing typed and nothing marked. */
  onEmptyEnter: () => void;
};

/**
 * One shared function, so the default for createAssortment is the same at every render.
 */
const nothing = () => {};

/** The goods of the shop: found by words and codes, or browsed by folders. */
export function AssortmentSearch(props: Props) {
  const { source, width, minWidth, disablePositions, alerts, allowCreateAssortment = false } = props;
  const { showMainMenu, createAssortment = nothing } = props;
  // The values come in the order of the stores, so a new one has to be added at the same place in
  // both lists.
  const [mode, folder, folders, active, total, offset, answered, mustChoose] = useUnit([
    model.$mode,
    model.$folder,
    model.$folders,
    model.$active,
    model.$total,
    model.$offset,
    model.$answered,
    model.$mustChoose,
  ]);
  const { assortments, assortmentsOriginal } = useShownAssortments();
  const body = useRef<HTMLDivElement>(null);

  // The mount effect below runs once, yet has to work with the props of the latest render, so it
  // reads them through this ref. Using props there directly would keep calling the first source
  // and the first onChoose.
  const latest = useRef(props);
  useLayoutEffect(() => {
    // Has no dependency list, so it runs after each render, and as a layout effect it comes before
    // the ordinary effects that read the ref.
    latest.current = props;
  });
  useEffect(() => {
    // Both handlers have to be in place before runSearch is called at the end of this effect. Each
    // looks up source at the time of the call, so a changed source needs no new handler.
    model.findGoodsFx.use((query) => latest.current.source.find(query));
    model.addByCodeFx.use((code) => latest.current.source.addByCode(code));
    // Each watch returns the function that ends it, and the cleanup calls them all. Without that,
    // a panel that was closed and opened again would answer one click with two calls of onChoose.
    const stops = [
      model.assortmentClicked.watch((product) => {
        latest.current.onChoose(product);
        // More of what was found can be chosen; what is typed next is another product.
        model.searchBarElement.current?.select();
      }),
      model.emptyEnterPressed.watch(() => latest.current.onEmptyEnter()),
    ];
    model.runSearch();
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another list begins at its top
  useLayoutEffect(() => {
    // Runs before the browser paints, so a new answer is not seen for a moment at the old scroll
    // position.
    body.current?.scrollTo(0, 0);
  }, [answered]);

  // These are taken off source and called without it, so they must not rely on this; find and
  // addByCode are called on source itself.
  const { loadImage, getAvailable, checkOutOfStock, updateFavorite } = source;
  // A total that just fills one page gives no footer. If PAGE_SIZE were 50, a total of 51 would
  // give one, and its second page would read 51–51 / 51.
  const hasPages = total > model.PAGE_SIZE;
  // As long as answered is null there is no answer to judge by; without that check the empty list
  // would show before the first one comes.
  const isEmpty = assortments.length === 0 && folders.length === 0 && answered !== null;
  // In TILE mode this is false unless nothing was found, since TileView draws the products there.
  // The empty list is the same for all modes.
  const products = isEmpty ? (
    <EmptyProductList allowCreateAssortment={allowCreateAssortment} onCreateAssortment={createAssortment} />
  ) : (
    mode !== 'TILE' && (
      <Assortments
        disablePositions={disablePositions}
        updateFavorite={updateFavorite}
        loadImage={loadImage}
        getAvailable={getAvailable}
        checkOutOfStock={checkOutOfStock}
        active={active}
        positionOffset={0}
      />
    )
  );

  return (
    <Template
      ref={body}
      width={width}
      minWidth={minWidth}
      // Without a footer its place belongs to the goods.
      bodyStyles={hasPages ? undefined : { maxHeight: 'none', height: 0 }}
      header={
        <Header
          mode={mode}
          alerts={alerts}
          allowCreateAssortment={allowCreateAssortment}
          showMainMenu={showMainMenu}
          createAssortment={createAssortment}
        />
      }
      body={
        <div className={clsx(styles.goods, mode === 'TILE' && styles.tiles)}>
          {mustChoose && (
            <Notification type="warning" dataTestId="several-found">
              {demandTxt('assortment-search.several-found')}
            </Notification>
          )}
          {mode !== 'LIST' && (
            // A search goes through the whole shop, whichever folder is open.
            <Folders
              selected={answered?.text ? model.ROOT : folder}
              isFirstPage={offset === 0 && mode === 'TREE'}
              folders={folders}
            />
          )}
          {mode === 'TILE' && !isEmpty && (
            <TileView
              folders={offset === 0 ? folders : []}
              selectFolder={openFolder}
              assortments={assortments}
              assortmentsOriginal={assortmentsOriginal}
              active={active}
              disablePositions={disablePositions}
              checkOutOfStock={checkOutOfStock}
              assortmentClicked={model.assortmentClicked}
              updateFavorite={updateFavorite}
            />
          )}
          {products}
        </div>
      }
      footer={
        hasPages && (
          <footer className={styles.footer}>
            <span>
              {formatInteger(offset + 1)}–{formatInteger(Math.min(offset + model.PAGE_SIZE, total))} /{' '}
              {formatInteger(total)}
            </span>
            <Pager
              pageSize={model.PAGE_SIZE}
              total={total}
              offset={offset}
              tabIndexes={[0, 0]}
              className=""
              setOffset={(next) => {
                // The offset goes into the model first, because runSearch is given no arguments
                // here.
                model.setOffset(next);
                model.runSearch();
              }}
            />
          </footer>
        )
      }
    />
  );
}
