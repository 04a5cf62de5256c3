/*
 * Shows as an icon where a flag's present value came from, with its original value in the tooltip.
 */
import { line } from '#ui-kit/icons/drawing.tsx';
import { Icon } from '#ui-kit/index.ts';
import type { FlagMeta } from '../../table.ts';
import styles from './FeatureFlagsEditor.module.css';

export const ManualIcon = line(
  24,
  'M8 12V5.5a1.5 1.5 0 0 1 3 0V11V4a1.5 1.5 0 0 1 3 0v7V5.5a1.5 1.5 0 0 1 3 0V15a6 6 0 0 1-6 6c-2.5 0-4-1.2-5.2-3.2L4 14a1.5 1.5 0 0 1 2.5-1.6L8 14.5',
  1.6,
);
export const RemoteIcon = line(24, 'M7 18.5a4 4 0 0 1-.6-8A5.5 5.5 0 0 1 17 9.6a4.5 4.5 0 0 1 0 8.9z');
export const CodeIcon = line(24, 'M8 7l-5 5 5 5M16 7l5 5-5 5M13.5 5l-3 14');

/**
 * The keys are the values of `source` and also pick the style class, so a new source needs an
 * entry here and in the stylesheet.
 */
const ICONS = { manual: ManualIcon, remote: RemoteIcon, code: CodeIcon };

/** Who changed a flag last, and what it was before. */
export function FlagSourceInfo({ meta }: { meta?: FlagMeta }) {
  // A flag without `meta` hasn't been changed, so its value is the one in the code.
  const source = meta?.source ?? 'code';
  return (
    <span title={`исходное состояние: ${meta ? meta.original : 'не менялось'}`} className={styles[source]}>
      <Icon data={ICONS[source]} size={24} testId={`flag-source-${source}`} />
    </span>
  );
}
