/*
 * Draws a folder as a button that hands on its click without the event, stays out of the Tab
 * order, and repeats the whole name in its `title`, since the visible text is split by
 * `BySyllables`.
 */
import { clsx } from 'clsx';
import { Icon, keepFocus, Text } from '../../legacy/primitives/index.ts';
import { BySyllables } from './BySyllables.tsx';
import styles from './Tiles.module.css';

export function TileFolder({ name, onClick }: { name: string; onClick: () => void }) {
  return (
    <button
      type="button"
      tabIndex={-1}
      title={name}
      data-test="folders-item"
      data-log-id="folders-item"
      className={clsx(styles.tile, styles.folder)}
      onMouseDown={keepFocus}
      onClick={() => onClick()}
    >
      <Icon name="tileFolder" />
      <Text variant="goodsTitle" className={styles.name}>
        <BySyllables text={name} />
      </Text>
    </button>
  );
}
