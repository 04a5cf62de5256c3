import { Fragment } from 'react';
import { splitSyllables } from './syllables.ts';
import styles from './Tiles.module.css';

/** A name that is broken at its syllables where a line ends. */
export const BySyllables = ({ text }: { text: string }) =>
  splitSyllables(text).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts are never put into another order
    <Fragment key={index}>
      {index > 0 && <i className={styles.syllable} />}
      {part}
    </Fragment>
  ));
