/*
 * A borderless button that shows just an icon and takes its accessible name from a table. Icons
 * outside the table get no name here, so their caller has to pass an `aria-label`.
 */
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { type StyledProps, styled, tokens } from '../styles/index.ts';
import { Icon } from './Icon.tsx';
import type { LegacyIconName } from './icons.tsx';

/**
 * Hover is limited to enabled buttons, so a disabled one doesn't light up under the pointer.
 */
const Borderless = styled('button', {
  display: 'inline-flex',
  alignItems: 'center',
  justifyContent: 'center',
  m: 0,
  p: 8,
  border: 'none',
  borderRadius: tokens.borderRadius.input,
  background: 'none',
  color: tokens.color.textSecondary,
  cursor: 'pointer',
  '&:hover:enabled': { background: tokens.color.backgroundHover },
  '&:focus-visible': { outline: 'var(--focus-outline)', boxShadow: 'var(--focus-halo)' },
  '&:disabled': { color: tokens.color.textGray, cursor: tokens.cursor.disabled },
  variants: {
    variant: { default: {}, danger: { color: tokens.color.iconDanger } },
  },
  defaultVariants: { variant: 'default' },
});

type Props = Omit<StyledProps<typeof Borderless>, 'as' | 'type' | 'children'> & { icon: LegacyIconName };

/** What an icon means when its caller gives no other name. */
const LABELS = {
  arrowLeft: 'back-button.label',
  arrowLeftFull: 'back-button.label',
  close: 'close-button.label',
} as const;

export function IconButton({ icon, ...attributes }: Props) {
  // The attributes are spread after this label, so a caller's own `aria-label` wins; `type` comes
  // after them and can't be changed.
  const label = icon in LABELS ? sharedUiTxt(LABELS[icon as keyof typeof LABELS]) : undefined;
  return (
    <Borderless aria-label={label} {...attributes} type="button">
      <Icon name={icon} />
    </Borderless>
  );
}
