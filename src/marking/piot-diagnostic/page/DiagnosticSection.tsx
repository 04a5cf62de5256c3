/*
 * Draws one titled group of diagnostic rows as a description list, with a dash where a row has no
 * value.
 */
import { useId } from 'react';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { Text } from '#ui-kit/index.ts';
import type { DiagnosticRow, DiagnosticSectionId } from '../view.ts';
import styles from './PIoTDiagnostic.module.css';

const NOBODY_KNOWS = '—';

/** One line for each text; one for a row that has none. */
const linesOf = (value: DiagnosticRow['value']) => {
  // `flat` brings both forms to a list: 'a' becomes ['a'], ['a', 'b'] stays as it is, and a
  // missing value becomes [], which then turns into the dash.
  const lines = [value ?? []].flat();
  return lines.length > 0 ? lines : [NOBODY_KNOWS];
};

/**
 * Labels serve as React keys within a section and lines within a row, so each must be unique
 * there.
 */
export function DiagnosticSection({ section, values }: { section: DiagnosticSectionId; values: DiagnosticRow[] }) {
  // Ties the section to its heading, which makes it a region with a name; the id stays unique with
  // several sections on a page.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={styles.section}>
      <Text as="h3" variant="body-s" id={titleId} className={styles.title}>
        {PIoTDiagnosticTxt(`diagnostic-section.${section}`)}
      </Text>
      <dl className={styles.rows}>
        {values.map(({ label, value }) => (
          <div key={label} className={styles.row}>
            <Text as="dt" variant="caption-s" className={styles.label}>
              {label}
            </Text>
            {linesOf(value).map((line) => (
              <Text as="dd" key={line} variant="caption-s" className={styles.value}>
                {line}
              </Text>
            ))}
          </div>
        ))}
      </dl>
    </section>
  );
}
