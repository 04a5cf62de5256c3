import type { DbProgress } from '#storage/contract.ts';
import { Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
import { coreTxt } from '../texts/core-txt.ts';
import styles from './LoadingScreen.module.css';

/** Work on the register's data before anybody can sell: what it is, and how far. */
export function PreparationScreen({ work, percent }: DbProgress) {
  const title = coreTxt(`preparing.${work}`);
  return (
    <CardPage className={styles.card}>
      <Text variant="header1">{title}</Text>
      <progress className={styles.progress} aria-label={title} value={percent} max={100} />
      <Text variant="body-s" className={styles.details}>
        {coreTxt('preparing.percent', { percent })}
      </Text>
    </CardPage>
  );
}
