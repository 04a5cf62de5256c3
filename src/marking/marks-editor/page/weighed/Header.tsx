/*
 * Lays out a product's picture, name and code beside a row of labelled figures. It keeps no state
 * and calculates nothing: both cart elements work out their figures from their stores and pass
 * them in ready to show.
 */
import type { ReactNode } from 'react';
import type { LoadImage } from '#ui-kit/index.ts';
import { Text } from '#ui-kit/index.ts';
import { AssortmentMiniature } from '#ui-kit/legacy/miniature/index.ts';
import { addAssortmentTxt } from './texts.ts';
import styles from './Weighed.module.css';

/**
 * The label doubles as the React key when there is no labelTestId, so figures without one need
 * different labels.
 */
type Figure = { label: string; value: ReactNode; labelTestId?: string; valueTestId?: string };

type Props = {
  imgSrc?: string;
  loadImage: LoadImage;
  itemName: string;
  /**
   * The product's code; when it is empty or absent, the line for it stays without text.
   */
  label?: string;
  /**
   * Shown in the order given; the caller leaves out a figure it has no value for.
   */
  figures: readonly Figure[];
};

/** The product that a dialog adds, with its price and what will be left of it. */
export function Header({ imgSrc, loadImage, itemName, label, figures }: Props) {
  return (
    <header className={styles.header}>
      <AssortmentMiniature imgSrc={imgSrc || null} loadImage={loadImage} />
      <div className={styles.name}>
        <Text variant="header3" title={itemName} dataTestId="small-cart-item-name">
          {itemName}
        </Text>
        <Text variant="caption-s" color="var(--color-text-secondary)" dataTestId="small-cart-item-label">
          {label && addAssortmentTxt('add-assortment.code', { code: label })}
        </Text>
      </div>
      <dl className={styles.figures}>
        {figures.map(({ label: title, value, labelTestId, valueTestId }) => (
          <div key={labelTestId ?? title}>
            <dt data-test={labelTestId}>{title}</dt>
            <dd data-test={valueTestId}>{value}</dd>
          </div>
        ))}
      </dl>
    </header>
  );
}
