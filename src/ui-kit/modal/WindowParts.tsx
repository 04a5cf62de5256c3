import { clsx } from 'clsx';
import type { ComponentPropsWithoutRef, ReactNode } from 'react';
import styles from './WindowParts.module.css';

type HeaderProps = {
  /** Leads one step back. */
  back?: ReactNode;
  /** The cross, after what else belongs to the whole window. */
  close?: ReactNode;
  /** The title, and under it what it is about: a sum, a name. */
  children: ReactNode;
};

/** The top of every window. */
export const WindowHeader = ({ back, close, children }: HeaderProps) => (
  <div className={styles.header}>
    {back && <div className={styles.back}>{back}</div>}
    <div className={styles.heading}>{children}</div>
    {close && <div className={styles.close}>{close}</div>}
  </div>
);

/** Scrolls between the title and the buttons. */
export const WindowBody = ({ className, ...props }: ComponentPropsWithoutRef<'div'>) => (
  <div {...props} className={clsx(styles.body, className)} />
);

/** The buttons across the window, the main one last: there the eye ends. */
export const WindowFooter = ({ className, ...props }: ComponentPropsWithoutRef<'div'>) => (
  <div {...props} className={clsx(styles.footer, className)} />
);
