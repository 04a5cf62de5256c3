/*
 * Draws a controlled radio input with its label: the parent holds the choice in `active` and
 * changes it in `onChange`.
 */
import { Text } from '#ui-kit/index.ts';
import styles from './ElectronicCheque.module.css';

type Props = { testId: string; id: string; label: string; active: boolean; onChange: () => void };

/** One tab of the electronic receipt; the active one can't be chosen again. */
export function Radio({ testId, id, label, active, onChange }: Props) {
  // The shared name makes these inputs one group, and the label finds its input by `id`, which
  // must therefore be unique on the page.
  return (
    <span className={styles.tab}>
      <input
        type="radio"
        name="electronic-cheque"
        id={id}
        data-test={testId}
        tabIndex={-1}
        checked={active}
        disabled={active}
        onChange={onChange}
      />
      <Text as="label" variant="body-s" htmlFor={id} className={styles.tabLabel}>
        {label}
      </Text>
    </span>
  );
}
