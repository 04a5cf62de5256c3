import type { CSSProperties } from 'react';
import { LEGACY_ICONS, type LegacyIconName } from './icons.tsx';

/** Decorates: what an icon says stands beside it or in its button's label. */
export function Icon({ name, style }: { name: LegacyIconName; style?: CSSProperties }) {
  const Picture = LEGACY_ICONS[name];
  return <Picture aria-hidden="true" style={{ flexShrink: 0, ...style }} />;
}
