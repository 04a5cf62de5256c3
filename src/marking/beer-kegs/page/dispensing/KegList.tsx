/*
 * Lets the cashier pick the open keg that the beer is poured from, and type an amount beforehand
 * without leaving the list. KegList ranks the kegs, gives the likeliest button the focus and hands
 * each button its refusal text. A hidden input in the same column takes the typed amount and sends
 * the parsed number up through onCount; Enter or an arrow then returns the focus to where it came
 * from. A refused keg can still be pressed, so onSelect has to cope with one.
 */
import { format } from 'date-fns';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { parseDecimal } from '#shared/format/number.ts';
import { hasTypedEarly } from '#shared/page/scanner.ts';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, Icon, Text } from '#ui-kit/index.ts';
import hidden from '#ui-kit/styles/Hidden.module.css';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import { Mark } from '../../../marks-editor/Mark.tsx';
import type { BeerKeg } from '../../keg-dao.ts';
import styles from './Dispensing.module.css';

type ItemProps = { keg: BeerKeg; refusal?: string; onSelect: (keg: BeerKeg) => void; autoFocus: boolean };

const KegItem = ({ keg, refusal, onSelect, autoFocus }: ItemProps) => (
  <button
    type="button"
    className={styles.keg}
    // biome-ignore lint/a11y/noAutofocus: the next key chooses a keg
    autoFocus={autoFocus}
    data-test="keg-item"
    data-log-id="keg-item"
    onClick={() => onSelect(keg)}
  >
    <Flex as="span" direction="column" gap={4} className={styles.facts}>
      <Text variant="subtitle">{keg.note || uikitTxt('keg-item.keg-note-default')}</Text>
      {refusal && (
        <Text variant="body-s" color="var(--color-danger-text)">
          {refusal}
        </Text>
      )}
      <Text variant="body-s">
        {uikitTxt('keg-item.opened-date-time', {
          date: format(keg.open, 'dd.MM.yyyy'),
          time: format(keg.open, 'HH:mm'),
        })}
      </Text>
      <Mark mark={keg.markCode} />
    </Flex>
    <Icon data={Icons.ArrowRight16} size={16} aria-hidden="true" />
  </button>
);

type CountProps = { onCount: (count: number) => void };

/** How much is poured, typed before the keg is chosen: the Enter after it belongs to the number and chooses none. */
function EarlyCount({ onCount }: CountProps) {
  const left = useRef<HTMLElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // React gives the keg button its autoFocus while mounting, before this effect runs. The input
  // therefore takes the focus from that button and can remember it as the place to return to.
  useEffect(() => {
    if (hasTypedEarly()) field.current?.focus();
  }, []);
  function goBack(event: KeyboardEvent) {
    if (!/^(Enter|ArrowUp|ArrowDown)$/.test(event.key)) return;
    // Without this the same Enter would go on to press the button that is about to get the focus.
    // The arrows are let through and bubble to walkButtons, with the focus already back in the
    // list.
    if (event.key === 'Enter') event.preventDefault();
    left.current?.focus();
  }
  return (
    <input
      ref={field}
      name="count"
      tabIndex={-1}
      autoComplete="off"
      aria-hidden="true"
      className={hidden.native}
      onFocus={({ relatedTarget }) => {
        // Null when the focus came from no element of the page; goBack then leaves the focus in
        // the input.
        left.current = relatedTarget as HTMLElement | null;
      }}
      onChange={({ target }) => onCount(parseDecimal(target.value, { precision: 3 }))}
      onKeyDown={goBack}
    />
  );
}

type Props = CountProps & {
  kegsList: readonly BeerKeg[];
  /** Why a keg with this code may not be sold. */
  refusalOf: (code: string) => string | undefined;
  onSelect: (keg: BeerKeg) => void;
};

/** Which keg the beer comes from. The next Enter takes the one that was opened last and may be sold. */
export function KegList({ kegsList, refusalOf, onSelect, onCount }: Props) {
  // A refusal counts as 1 and its absence as 0, so kegs that may be sold come first, and the later
  // opening decides between equals. With a refused keg opened on the 5th and good ones on the 3rd
  // and the 1st, the 3rd wins. If all are refused, the newest of them gets the focus; an empty
  // list gives undefined. The sorting works on a copy, so the kegs are drawn in the order they
  // came in.
  const isRefused = ({ markCode }: BeerKeg) => refusalOf(markCode) !== undefined;
  const [likeliest] = kegsList.toSorted(
    (one, other) => Number(isRefused(one)) - Number(isRefused(other)) || Number(other.open) - Number(one.open),
  );
  return (
    <Flex direction="column" gap={8}>
      <Text>{uikitTxt('keg-list.select-keg-label')}</Text>
      <Flex direction="column" gap={8} data-test="keg-list" onKeyDown={walkButtons}>
        {kegsList.map((keg) => (
          <KegItem
            key={keg.id}
            keg={keg}
            refusal={refusalOf(keg.markCode)}
            onSelect={onSelect}
            autoFocus={keg === likeliest}
          />
        ))}
        <EarlyCount onCount={onCount} />
      </Flex>
    </Flex>
  );
}
