/*
 * Draws the flags dialog from its props alone, a row for each flag with its switch, source and
 * task. Clicks only call back, so a switch shows its new state once the parent passes new flags.
 */
import { Flex, Link, Modal, Switch, Text } from '#ui-kit/index.ts';
import { isEnabled } from '../../state.ts';
import type { FeatureFlagDefinition, Flag } from '../../table.ts';
import styles from './FeatureFlagsEditor.module.css';
import { FlagSourceInfo } from './FlagSourceInfo.tsx';

type Props = {
  open: boolean;
  flags: Record<Flag, FeatureFlagDefinition>;
  /**
   * `checked` is the state asked for, not the current one.
   */
  onToggle: (key: Flag, checked: boolean) => void;
  /**
   * Gets the bare task name from the flag's definition; the parent makes the address.
   */
  onTaskClick: (task: string) => void;
  onClose: () => void;
};

/**
 * Rows follow the key order of `flags`. Object.entries types keys as plain strings, hence the
 * cast. `enabled` may hold "devOnly", so it passes through isEnabled before it reaches the switch.
 */
export function FeatureFlagsEditorView({ open, flags, onToggle, onTaskClick, onClose }: Props) {
  return (
    <Modal
      open={open}
      title="Фича флаги"
      onClose={onClose}
      dataTestId="feature-flags"
      options={{ closable: true, actionButton: null, footer: null, width: 860 }}
    >
      <Flex direction="column" gap={8}>
        {(Object.entries(flags) as [Flag, FeatureFlagDefinition][]).map(
          ([key, { description, enabled, task, meta }]) => (
            <Flex key={key} gap={12} alignItems="center">
              <div className={styles.switch}>
                <Switch
                  checked={isEnabled(enabled)}
                  dataTestId={`flag-${key}`}
                  onChange={(checked) => onToggle(key, checked)}
                >
                  {`${description} (${key})`}
                </Switch>
              </div>
              <FlagSourceInfo meta={meta} />
              <Link className={styles.task} onClick={() => onTaskClick(task)}>
                {task}
              </Link>
            </Flex>
          ),
        )}
        <Text variant="caption-s">При наведении на источник будет показано исходное состояние флага</Text>
      </Flex>
    </Modal>
  );
}
