/*
 * Shows what is known of the chosen store's other register and asks whether to enter or to go
 * back. The facts arrive as finished text from stores derived from $selectedStore, and the answer
 * leaves through onContinue and onBack. The component doesn't start the `close` effect; it reads
 * its pending flag and holds back both answers while it runs.
 */
import { useUnit } from 'effector-react';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useQuestionShown } from '#shared/page/meant-presses.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
import { $selectedStore } from '../stores/model.ts';
import { $cheque, $offline, $software, close } from './model.ts';
import { warningTxt } from './texts.ts';
import styles from './Warning.module.css';

/** Stands between the choice of a store and its entering while another register may be at work there. */
export function Warning({ onContinue, onBack }: { onContinue: () => void; onBack: () => void }) {
  const [store, offline, cheque, software, isClosing] = useUnit([
    $selectedStore,
    $offline,
    $cheque,
    $software,
    close.pending,
  ]);
  useQuestionShown();
  useDocumentKeyDown((event) => {
    // A press that another handler has already taken, for example to close something above this
    // card, must not also leave it. While `close` is pending, a second Escape would call onBack
    // again.
    if (event.code !== 'Escape' || event.defaultPrevented || isClosing) return;
    // Marks the press as taken for later handlers that check defaultPrevented as this one does.
    event.preventDefault();
    onBack();
  });
  // During closing the first button is disabled, so a store can't be entered on the way back, and
  // the second shows the progress. Focus starts on the first, so Enter continues.
  return (
    <CardPage data-test="store-warning" className={styles.card}>
      <Icon data={Icons.BigWarningSign} width={93} height={82} viewBox="0 0 93 82" aria-hidden="true" />
      <Text variant="header2" align="center">
        {warningTxt('warning.title')}
      </Text>
      <Text align="center">{store?.name}</Text>
      <dl className={styles.facts}>
        <dt className={styles.moment} data-test="last-online">
          {offline}
        </dt>
        <dt>{warningTxt('warning.cheque-printer')}</dt>
        <dd data-test="last-cheque-printer">{cheque}</dd>
        <dt>{warningTxt('warning.software')}</dt>
        <dd>{software}</dd>
      </dl>
      <Text variant="body-s" align="center">
        {warningTxt('warning.advice')}
      </Text>
      <Button size="medium" fullWidth autoFocus disabled={isClosing} onClick={onContinue}>
        {warningTxt('warning.continue')}
      </Button>
      <Button view="transparent-light" size="medium" fullWidth loading={isClosing} onClick={onBack}>
        {warningTxt('warning.back')}
      </Button>
    </CardPage>
  );
}
