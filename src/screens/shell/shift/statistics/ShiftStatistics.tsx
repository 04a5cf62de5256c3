/*
 * Shows the figures of a shift as sections of rows, one for each kind of operation, and closes
 * with a reckoning of the cash drawer. Sums stay in kopecks through all the arithmetic and become
 * text only when handed to the row components. `partsOf` splits the cashless sum by the way it was
 * taken, while the debt flag and `takesDebts` together decide which debt lines stand there even at
 * zero. The selected tab is the component's only state of its own.
 */
import { type KeyboardEvent, useState } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import {
  cashOfShift,
  type OperationFigures,
  type OperationKind,
  type ShiftFigures,
} from '#shared/domain/shift-figures.ts';
import { priceInText } from '#shared/format/price.ts';
import { Text } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import { AmountRow, PaymentRow, PaymentRows, Section } from './rows.tsx';
import styles from './Statistics.module.css';
import { getTabs, type StatisticsTab, TAB_KEY_STEPS } from './tabs.ts';

/**
 * The order here is the order of the sections on the page. Each kind is also the key into
 * `figures` and part of the test ids.
 */
const ROWS: readonly [OperationKind, Parameters<typeof shiftTxt>[0]][] = [
  ['sale', 'shift-stat-ui.sales'],
  ['return', 'shift-stat-ui.returns'],
  ['deposit', 'shift-stat-ui.prepayments'],
  ['deposit-return', 'shift-stat-ui.prepayment-returns'],
  ['cash-in', 'shift-stat-ui.cash-in'],
  ['cash-out', 'shift-stat-ui.cash-out'],
  ['debt', 'shift-stat-ui.debt-repayments'],
];
/** What is paid in more than one way. */
const SPLIT: readonly OperationKind[] = ['sale', 'return', 'deposit', 'deposit-return', 'debt'];
/**
 * Kinds whose debt line is shown even at zero while debts are enabled. Elsewhere it appears only
 * for a sum above zero.
 */
const OWED: readonly OperationKind[] = ['sale', 'return'];

/** Each bank reports its own sum, and each application. Where all went through one bank, there is nothing to tell apart. */
function partsOf({ noncash, apps, separate, byCode }: OperationFigures) {
  // What remains for bank cards after payments by code and through applications. With 435,10
  // cashless, 10,00 by code and no applications, that is 425,10.
  const byCard = apps.reduce((rest, { sum }) => rest - sum, noncash - byCode);
  // Both comparisons are strict: if the separate terminal took nothing, or took everything, only
  // one terminal was in use and the sum goes under the plain card label. For 49,00 of 425,10 both
  // lines appear, with 376,10 on the connected one.
  const hasTwoTerminals = separate > 0 && separate < byCard;
  const banks = [
    { name: shiftTxt('shift-stat-ui.card'), sum: hasTwoTerminals ? 0 : byCard },
    { name: shiftTxt('shift-stat-ui.connected'), sum: hasTwoTerminals ? byCard - separate : 0 },
    { name: shiftTxt('shift-stat-ui.separate'), sum: hasTwoTerminals ? separate : 0 },
    { name: shiftTxt('shift-stat-ui.code'), sum: byCode },
  ].filter(({ sum }) => sum > 0);
  // A single bank line would only repeat the cashless sum above it, so it is dropped. An
  // application is listed even when it is alone, because its name says something new.
  const parts = banks.length + apps.length > 1 ? [...banks, ...apps] : apps;
  return parts.map(({ name, sum }) => ({ name, amount: priceInText(kopecks(sum)) }));
}

type Props = {
  /** Of this workstation. */
  figures: ShiftFigures;
  /**
   * What lies in the drawer now. It is used only while `drawerAfter` is undefined; a shift closed
   * with 0 keeps its zero, since `??` passes over null and undefined alone.
   */
  drawer: Kopecks;
  /** The cash that the shift was closed with: from there on the drawer is no longer its own. */
  drawerAfter: Kopecks | undefined;
  /** What came or went past this workstation while it ran. */
  cashOfOthers: Kopecks;
  /**
   * False hides the debt repayments and the zero debt lines whatever the flag says.
   */
  takesDebts: boolean;
};

/**
 * The drawer's starting cash is not passed in but worked back from its end: the final sum less
 * `cashOfOthers` less the shift's own cash. With 0,00 at the end, −40,00 from others and 1,00 from
 * sales, it began with 39,00. The three lines therefore add up only together with the cash rows
 * above.
 */
export function ShiftStatistics({ figures, drawer, drawerAfter, cashOfOthers, takesDebts }: Props) {
  const [tab, setTab] = useState<StatisticsTab>('all');
  // The hook has to stay on the left of `&&`. On the right it would be skipped when `takesDebts`
  // is false, and React requires the same hooks at every render.
  const showsDebts = useFeatureFlag('shiftPayOffDebtStats') && takesDebts;
  const tabs = getTabs();

  function step(event: KeyboardEvent<HTMLDivElement>) {
    const move = TAB_KEY_STEPS[event.key];
    // Keys without a step, such as Tab or Enter, keep their usual effect.
    if (!move) return;
    // Keeps the browser from acting on the same key as well, such as scrolling the page.
    event.preventDefault();
    // Wraps both ways. From the first of two tabs, a step left gives −1 % 2 = −1, which `at` reads
    // as the last. From the second, a step right gives 2 % 2 = 0.
    const next = tabs.at((tabs.findIndex(({ value }) => value === tab) + move) % tabs.length)!;
    setTab(next.value);
    // Only the selected tab is in the Tab order, so the focus has to move along with the
    // selection. The new tab may still have `tabIndex` −1 here, which does not stop `focus()`.
    event.currentTarget.querySelector<HTMLElement>(`#${next.id}`)?.focus();
  }

  return (
    <section aria-label={shiftTxt('shift-stat-ui.title')} className={styles.statistics} data-test="shift-statistics">
      <div role="tablist" className={styles.tabs} onKeyDown={step}>
        {tabs.map(({ value, id, label }) => (
          <button
            key={value}
            type="button"
            role="tab"
            data-log-id={value}
            id={id}
            aria-selected={value === tab}
            tabIndex={value === tab ? 0 : -1}
            className={styles.tab}
            onClick={() => setTab(value)}
          >
            <Text variant="body-s">{label}</Text>
          </button>
        ))}
      </div>
      <div role="tabpanel" className={styles.panel}>
        {ROWS.filter(([kind]) => kind !== 'debt' || showsDebts).map(([kind, label]) => {
          // `debt` and `prepaid` get a line whenever they are above zero, so that a total can be
          // followed down to its parts even with debts switched off.
          const { count, cash, noncash, debt, prepaid, total } = figures[kind];
          return (
            <Section key={kind} testId={`shift-stat-${kind}`}>
              <AmountRow
                label={shiftTxt(label)}
                value={{ count, amount: priceInText(total) }}
                testId={`shift-stat-${kind}-total`}
              />
              {SPLIT.includes(kind) && (
                <PaymentRows
                  value={{ cash: priceInText(cash), nonCash: priceInText(noncash) }}
                  parts={partsOf(figures[kind])}
                  debt={(showsDebts && OWED.includes(kind)) || debt > 0 ? priceInText(debt) : undefined}
                  debtTestId={`shift-stat-${kind}-debt`}
                />
              )}
              {prepaid > 0 && (
                <PaymentRow
                  label={shiftTxt('shift-stat-ui.prepaid')}
                  amount={priceInText(prepaid)}
                  testId={`shift-stat-${kind}-prepaid`}
                />
              )}
            </Section>
          );
        })}
        <Section testId="shift-stat-drawer">
          <PaymentRow
            label={shiftTxt('shift-stat-ui.drawer-before')}
            amount={priceInText(kopecks((drawerAfter ?? drawer) - cashOfOthers - cashOfShift(figures)))}
            testId="shift-stat-drawer-before"
          />
          {cashOfOthers !== 0 && (
            <PaymentRow
              label={shiftTxt('shift-stat-ui.drawer-others')}
              amount={priceInText(cashOfOthers)}
              testId="shift-stat-drawer-others"
            />
          )}
          <PaymentRow
            label={shiftTxt(drawerAfter === undefined ? 'shift-stat-ui.drawer' : 'shift-stat-ui.drawer-after')}
            amount={priceInText(drawerAfter ?? drawer)}
            testId="shift-stat-drawer-total"
          />
        </Section>
      </div>
    </section>
  );
}
