/*
 * Draws the found buyers as a table that is rendered anew only when one of a few named props
 * changes. The outer component takes the caller's props, swaps the two callbacks for lasting ones
 * and passes the rest to the memoised table. Those lasting callbacks look up the newest handler at
 * the moment of the click, so skipped renders don't leave a row with an outdated one.
 */
import { memo, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { demandTxt } from '../../sale/texts/demand-txt.ts';
import styles from './CounterpartySearch.module.css';
import { CounterpartySearchTableRow, type FoundCounterparty } from './CounterpartySearchTableRow.tsx';

type Props = {
  batch: { readonly rows: readonly FoundCounterparty[] };
  /** Changes whenever `batch` does. */
  batchVersion: unknown;
  /**
   * An index into the rows of this batch; -1 marks none of them.
   */
  selectedPos: number;
  debtPaymentEnabled: boolean;
  payOffDebtMenuEnabled: boolean;
  inProgress: boolean;
  selectCounterParty: (row: FoundCounterparty) => void;
  onPayOffDebt: (row: FoundCounterparty) => void;
};

/**
 * A prop that affects the drawing has to be named here, or its change won't show. The batch is
 * left out: its version speaks for it, and new rows under an old version stay unseen.
 */
const DRAWN_FOR = ['batchVersion', 'selectedPos', 'debtPaymentEnabled', 'payOffDebtMenuEnabled', 'inProgress'] as const;

const Table = memo(
  (props: Props) => {
    const { batch, selectedPos, debtPaymentEnabled, payOffDebtMenuEnabled, inProgress } = props;
    const debt = demandTxt('counterparty-search-ui.debt');
    // Their order and conditions must match the cells of the row component. Both variants have
    // five columns, as debt replaces e-mail; the menu adds a sixth with an empty title, and only
    // beside the debts. The titles serve as keys and so have to differ.
    const columns = [
      demandTxt('counterparty-search-ui.name'),
      demandTxt('counterparty-search-ui.table-header-card'),
      demandTxt('counterparty-search-ui.phone'),
      ...(debtPaymentEnabled ? [] : [demandTxt('counterparty-search-ui.email')]),
      demandTxt('counterparty-search-ui.discount'),
      ...(debtPaymentEnabled ? [debt] : []),
      ...(debtPaymentEnabled && payOffDebtMenuEnabled ? [''] : []),
    ];
    return (
      <table className={styles.table} data-test="counterparty-list" aria-busy={inProgress}>
        <thead>
          <tr>
            {columns.map((title) => (
              <th key={title} scope="col" className={title === debt ? styles.sum : undefined}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {batch.rows.map((row, index) => (
            <CounterpartySearchTableRow
              key={row.counterparty.id}
              row={row}
              index={index}
              selected={index === selectedPos}
              debtPaymentEnabled={debtPaymentEnabled}
              payOffDebtMenuEnabled={payOffDebtMenuEnabled}
              onSelect={props.selectCounterParty}
              onPayOffDebt={props.onPayOffDebt}
            />
          ))}
        </tbody>
      </table>
    );
  },
  (before, now) => DRAWN_FOR.every((name) => before[name] === now[name]),
);

/** The buyers that were found. */
export function CounterpartySearchTable(props: Props) {
  // The table isn't drawn again for new ones.
  const latest = useLatest(props);
  // The initialiser runs once, which gives both functions one identity for the component's
  // lifetime.
  const [callbacks] = useState(() => ({
    selectCounterParty: (row: FoundCounterparty) => latest.current.selectCounterParty(row),
    onPayOffDebt: (row: FoundCounterparty) => latest.current.onPayOffDebt(row),
  }));
  // The callbacks are spread last to override those of the props.
  return <Table {...props} {...callbacks} />;
}
