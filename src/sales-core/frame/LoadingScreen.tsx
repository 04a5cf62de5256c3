/*
 * Shows the first load of a store either as progress or as a failure, depending on whether the
 * error in the loading state is an empty string. The numbers come from the shared status store,
 * while the store's name, the error and the retry come in with the state. The button for leaving
 * stands under both.
 */
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Notification, Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
import type { SessionState } from '../session/session-state.ts';
import { statusStore } from '../session/status.ts';
import { coreTxt } from '../texts/core-txt.ts';
import styles from './LoadingScreen.module.css';

type Props = { state: SessionState & { kind: 'loading' }; onLeave: () => void };

/** The first load of a store's data: how far it is, and the ways out. */
export function LoadingScreen({ state, onLeave }: Props) {
  // Undefined as long as no progress is reported: the bar then has no value and runs as
  // indeterminate, over the first-time text. With 3 done of 10 it stands at 30 percent.
  const progress = useSelector(statusStore, (status) => status.progress);
  return (
    <CardPage className={styles.card}>
      <Text variant="header1">{coreTxt('entering.title')}</Text>
      <Text>{state.storeName}</Text>
      {state.error === '' ? (
        <>
          <progress
            className={styles.progress}
            aria-label={coreTxt('entering.title')}
            value={progress?.done}
            max={progress?.total}
          />
          <Text variant="body-s" className={styles.details} dataTestId="load-progress">
            {progress
              ? `${coreTxt(`entering.${progress.stage}`)}: ${coreTxt('entering.progress', progress)}`
              : coreTxt('entering.first-time')}
          </Text>
        </>
      ) : (
        <>
          <Notification type="warning">{state.error}</Notification>
          <Button size="medium" fullWidth autoFocus onClick={state.retry}>
            {coreTxt('entering.retry')}
          </Button>
        </>
      )}
      <Button view="transparent-light" size="medium" onClick={onLeave}>
        {coreTxt('entering.sign-out')}
      </Button>
    </CardPage>
  );
}
