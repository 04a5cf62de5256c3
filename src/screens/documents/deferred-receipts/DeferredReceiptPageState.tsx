import { EmptyList, NoList } from '#ui-kit/widgets/frames/index.ts';
import { deferredReceiptTxt } from './logic/texts.ts';

/** What the page shows in place of receipts. */
export const DeferredReceiptPageState = ({ status }: { status: 'loading' | 'empty' }) => (
  <NoList loaderTestId="deferred-receipt-loading">
    {status === 'empty' && (
      <EmptyList
        title={deferredReceiptTxt('deferred-receipt-ui.empty-state-message')}
        hint={deferredReceiptTxt('deferred-receipt-ui.empty-state-hint')}
      />
    )}
  </NoList>
);
