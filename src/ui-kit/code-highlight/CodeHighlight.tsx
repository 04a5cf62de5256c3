/*
 * Shows JSON in lines and colours: formatJson cuts the text into parts, and each becomes a span
 * with the class of its kind, inside a pre that keeps the breaks and indents.
 */
import { clsx } from 'clsx';
import { useMemo } from 'react';
import { Flex } from '../flex/index.ts';
import styles from './CodeHighlight.module.css';
import { formatJson } from './format-json.ts';

type Props = { code: string; dataTestId?: string; className?: string };

export function CodeHighlight({ code, dataTestId, className }: Props) {
  // A redraw with the same code reuses the parts.
  const parts = useMemo(() => formatJson(code), [code]);
  return (
    <Flex data-test={dataTestId} className={clsx(styles.frame, className)}>
      <pre className={styles.code}>
        {parts.map((part, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no identity but their place
          <span key={index} className={styles[part.kind]}>
            {part.text}
          </span>
        ))}
      </pre>
    </Flex>
  );
}
