import { clsx } from 'clsx';
import type { ComponentPropsWithRef } from 'react';
import styles from './Frames.module.css';

/** A page before there is a menu: one card in the middle, which takes the class. */
export const CardPage = ({ className, children, ...main }: ComponentPropsWithRef<'main'>) => (
  <main {...main} className={styles.cardPage}>
    <div className={clsx(styles.card, className)}>{children}</div>
  </main>
);
