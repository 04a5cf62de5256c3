import type { ReactNode } from 'react';
import { Icon } from '../../icon/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { Loader } from '../../loader/index.ts';
import { Text } from '../../text/index.ts';
import styles from './Frames.module.css';
import { MenuPageSheet } from './MenuPage.tsx';

type EmptyProps = { title: string; hint?: string; dataTestId?: string };

/** Why a page's list is empty, and what to do about it. */
export const EmptyList = ({ title, hint, dataTestId }: EmptyProps) => (
  <div className={styles.noList} data-test={dataTestId}>
    <Icon data={Icons.EmptyBig} size={128} viewBox="0 0 96 96" aria-hidden="true" />
    <Text variant="header3">{title}</Text>
    <Text color="var(--color-text-secondary)">{hint}</Text>
  </div>
);

/** The sheet of a page that has no list yet: it loads, or `children` say why there is none. */
export const NoList = ({ loaderTestId, children }: { loaderTestId: string; children?: ReactNode }) => (
  <MenuPageSheet>
    {children || (
      <div className={styles.noList}>
        <Loader dataTestId={loaderTestId} />
      </div>
    )}
  </MenuPageSheet>
);
