/*
 * Asks how much beer is sold, as a plain volume or as a number of glasses of a chosen size.
 * NoPackBeer wraps the shared count bar, lets it take fractions from 0 on and moves the focus into
 * it. SelectVolume puts the choice of a pack above that same bar and passes the pack's name on as
 * the unit; with no pack selected the unit falls back to litres. The selected pack belongs to the
 * caller and changes only through onSelectPack.
 */
import { type ComponentProps, type KeyboardEvent, useEffect, useRef } from 'react';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { Flex, Segment, Text } from '#ui-kit/index.ts';
import { ProductCountBar } from '#ui-kit/legacy/goods/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import { Mark } from '../../../marks-editor/Mark.tsx';
import type { BeerKeg } from '../../keg-dao.ts';
import { beerKegsTxt } from '../../texts.ts';

type Props = Pick<
  ComponentProps<typeof ProductCountBar>,
  | 'isEdit'
  | 'hasPrepayment'
  | 'price'
  | 'customPrice'
  | 'countProduct'
  | 'max'
  | 'quantityError'
  | 'allowCustomPrice'
  | 'allowDeleteReceiptPositions'
  | 'onChangeCountProduct'
  | 'onSelectPrice'
  | 'validatePriceBlur'
> & { keg?: BeerKeg; isDemand: boolean };

/** How many litres, for beer that is poured into nothing that has a size. */
export function NoPackBeer({ keg, isDemand, uom, ...bar }: Props & { uom?: string }) {
  // The next key counts, whatever else in the window asks for the focus.
  const view = useRef<HTMLDivElement>(null);
  // Effects of children run before those of their parents, so this call comes after any focus the
  // count bar takes in its own mounting effects. It runs once: later drawings don't pull the focus
  // back.
  useEffect(() => {
    view.current?.querySelector('input')?.focus();
  }, []);
  return (
    <>
      {!bar.isEdit && (isDemand || bar.hasPrepayment) && keg?.markCode && (
        <Text as="div" ellipsis>
          {keg.note
            ? uikitTxt('add-assortment-dispensing.keg-with-note', { note: keg.note })
            : uikitTxt('keg-item.keg-note-default')}{' '}
          — <Mark mark={keg.markCode} />
        </Text>
      )}
      <div ref={view}>
        <ProductCountBar
          {...bar}
          showStepper
          fractional
          min={0}
          uom={uom ?? uikitTxt('add-assortment-dispensing.unit-of-measurement-liter')}
        />
      </div>
    </>
  );
}

type PackProps = Props & { packs: readonly Pack[]; selectedPack?: Pack; onSelectPack: (pack: Pack) => void };

/** What the beer is poured into, and how often. Up and down change the glass while the count is typed. */
export function SelectVolume({ packs, selectedPack, onSelectPack, ...volume }: PackProps) {
  // It is -1 while no pack is selected. Down then gives index 0, the first pack, and Up gives -2,
  // where there is none.
  const chosen = packs.findIndex(({ id }) => id === selectedPack?.id);
  function stepPack(event: KeyboardEvent) {
    // Keys other than these two give undefined and go on to the count field untouched.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    const next = step && packs[chosen + step];
    if (!step) return;
    // Done at either end of the list too: with three packs and the last one chosen, Down asks for
    // index 3 and selects nothing, but the caret in the count field still stays put.
    event.preventDefault();
    if (next) onSelectPack(next);
  }
  return (
    <Flex direction="column" gap={24} onKeyDown={stepPack}>
      <Segment
        fullWidth
        aria-label={beerKegsTxt('dispensing.glass')}
        options={packs.map(({ id, name }) => ({ value: id, view: name }))}
        value={selectedPack?.id ?? ''}
        onChange={(id) => onSelectPack(packs.find((pack) => pack.id === id)!)}
      />
      <NoPackBeer {...volume} uom={selectedPack && `× ${selectedPack.name}`} />
    </Flex>
  );
}
