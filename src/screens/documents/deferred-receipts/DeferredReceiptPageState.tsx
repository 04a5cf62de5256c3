import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, Loader, Text } from '#ui-kit/index.ts';
import styles from './DeferredReceipts.module.css';
import { deferredReceiptTxt } from './logic/texts.ts';

/** What the page shows in place of receipts. */
export const DeferredReceiptPageState = ({ status }: { status: 'loading' | 'empty' }) => (
  <div className={styles.state} data-status={status}>
    {status === 'loading' ? (
      <Loader dataTestId="deferred-receipt-loading" />
    ) : (
      <>
        <Icon data={Icons.EmptyBig} size={128} aria-hidden="true" />
        <Text variant="body-l" align="center">
          {deferredReceiptTxt('deferred-receipt-ui.empty-state-message')}
        </Text>
      </>
    )}
  </div>
);
