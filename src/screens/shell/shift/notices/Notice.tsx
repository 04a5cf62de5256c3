import type { ReactNode } from 'react';
import { Flex, Text } from '#ui-kit/index.ts';
import styles from './Notice.module.css';

type Props = { testId: string; messages: readonly string[]; children?: ReactNode };

/** What the cashier should know about the shift, with what can be done about it. */
export const Notice = ({ testId, messages, children }: Props) => (
  <div role="alert" className={styles.notice} data-test={testId} data-test-role="shift-notice" data-kind="error">
    <Flex direction="column" data-test="shift-notice-messages">
      {messages.map((message) => (
        <Text key={message}>{message}</Text>
      ))}
    </Flex>
    <Flex gap={8} data-test="shift-notice-controls">
      {children}
    </Flex>
  </div>
);
