/*
 * Lays out the panel from a header, a scrolling body and an optional footer, and passes Tab
 * pressed within it to processTabKey.
 */
import type { CSSProperties, KeyboardEvent, ReactNode, Ref } from 'react';
import { isSingleKeyPressed } from '#shared/keyboard/events.ts';
import { processTabKey } from '#shared/page/focus.ts';
import styles from './AssortmentSearch.module.css';

type Props = {
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  width: number;
  minWidth: number;
  header: ReactNode;
  body: ReactNode;
  footer?: ReactNode;
  /**
   * Spread last, so a maxHeight given here replaces the computed one.
   */
  bodyStyles?: CSSProperties;
};

/**
 * Serves both as the element's id and as what processTabKey is given, so the two cannot drift
 * apart.
 */
const ID = 'assortment-search-ui';
/**
 * Meant to stand inside a calc: a page height of 800px without a banner gives a panel of at least
 * 799px and a body of at most 670px.
 */
const SCREEN_HEIGHT = 'var(--page-height) - var(--uz-language-banner-height, 0px)';

export function Template({ ref, width, minWidth, header, body, footer, bodyStyles }: Props) {
  const walkRound = (event: KeyboardEvent) => {
    if (event.code === 'Tab' && isSingleKeyPressed(event)) processTabKey(event.nativeEvent, ID);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps Tab within the panel
    <div
      id={ID}
      data-test="assortment-search"
      className={styles.panel}
      style={{ width, minWidth, minHeight: `calc(${SCREEN_HEIGHT} - 1px)` }}
      onKeyDown={walkRound}
    >
      {header}
      <div
        ref={ref}
        id="product_grid"
        className={styles.body}
        style={{ maxHeight: `calc(${SCREEN_HEIGHT} - 130px)`, ...bodyStyles }}
      >
        {body}
      </div>
      {footer}
    </div>
  );
}
