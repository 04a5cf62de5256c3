/*
 * Shows one check's verdict as a block with a title and a description. The title comes from who
 * gave the verdict and, for some sources, the mode; the status only picks the style.
 */
import { clsx } from 'clsx';
import { Flex, Text } from '#ui-kit/index.ts';
import type { CheckDisplayStatus } from '#ui-kit/widgets/mark-status.ts';
import styles from './MarksCheck.module.css';
import { markViewsTxt } from './texts.ts';

type Source = 'PIoT' | 'CHZ' | 'FR';
type Mode = 'ONLINE' | 'OFFLINE';

/**
 * Looked up once at module load, not at each render.
 */
const SOURCES: Record<Source, string> = {
  PIoT: markViewsTxt('mark-check-result.source-piot'),
  CHZ: markViewsTxt('mark-check-result.source-chz'),
  FR: markViewsTxt('mark-check-result.source-fr'),
};
const LOCAL_MODULE = markViewsTxt('mark-check-result.source-local-module');
const MODES: Record<Mode, string> = {
  ONLINE: markViewsTxt('mark-check-result.mode-online'),
  OFFLINE: markViewsTxt('mark-check-result.mode-offline'),
};

/**
 * CHZ in OFFLINE mode is titled as the local module. PIoT puts a known mode in brackets after its
 * name. CHZ in ONLINE mode and FR show the plain source name, so a mode given for them changes
 * nothing.
 */
function titleOf(source: Source, mode?: Mode): string {
  if (source === 'CHZ' && mode === 'OFFLINE') return LOCAL_MODULE;
  return source === 'PIoT' && mode ? `${SOURCES.PIoT} (${MODES[mode]})` : SOURCES[source];
}

/**
 * The status doubles as a class name in the style module, so a new status needs a class there.
 */
type Props = { source: Source; status: CheckDisplayStatus; mode?: Mode; description: string; className?: string };

/** The verdict of one check of a marking code. */
export function MarkCheckResult({ source, status, mode, description, className }: Props) {
  // Serves both as the visible heading and as the group's accessible name.
  const title = titleOf(source, mode);
  return (
    <Flex
      direction="column"
      gap={4}
      role="group"
      aria-label={title}
      className={clsx(styles.result, styles[status], className)}
      data-test="mark-check-result"
    >
      <Text variant="subtitle" dataTestId="mark-check-result-title">
        {title}
      </Text>
      <Text variant="body-s" dataTestId="mark-check-result-description">
        {description}
      </Text>
    </Flex>
  );
}
