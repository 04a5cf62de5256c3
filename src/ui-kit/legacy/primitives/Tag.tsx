/*
 * Shows a text as a small bordered label on one line; what doesn't fit ends in an ellipsis, and
 * the title still gives it whole.
 */
import { styled, tokens } from '../styles/index.ts';
import { Text } from './Text.ts';

/**
 * The border counts into the height: 24 less two borders of 1px leaves the 22px of the line
 * height, so the line fills the box.
 */
const Label = styled(Text, {
  display: 'inline-block',
  boxSizing: 'border-box',
  maxW: '100%',
  h: 24,
  px: 8,
  border: '1px solid var(--color-info-border)',
  overflow: 'hidden',
  borderRadius: tokens.borderRadius.tag,
  background: tokens.tag.background,
  color: tokens.tag.textColor,
  lh: '22px',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
});

export const Tag = ({ tag }: { tag: string }) => (
  <Label variant="fieldLabel" title={tag}>
    {tag}
  </Label>
);
