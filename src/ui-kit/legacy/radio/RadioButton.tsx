/*
 * Draws a radio input as a large card that can be clicked anywhere. The input lies over the corner
 * of a label that is tied to it by id, and the card's looks for chosen, focused and disabled
 * follow from the input's own state through sibling selectors in the container.
 */
import type { ChangeEventHandler, ReactNode } from 'react';
import { Text } from '../primitives/index.ts';
import { Box, type Style, styled, tokens } from '../styles/index.ts';
import { circle } from './styles.ts';

/**
 * The top padding clears the mark, which ends at 16 + 32 = 48: medium leaves 16 below it, the
 * other size 8.
 */
const Card = styled('label', {
  display: 'block',
  boxSizing: 'border-box',
  h: '100%',
  p: 16,
  border: `2px solid ${tokens.color.borderDefault}`,
  borderRadius: tokens.borderRadius.radioButton,
  background: tokens.color.backgroundDefault,
  overflow: 'hidden',
  cursor: tokens.cursor.select,
  variants: { size: { medium: { pt: 64 }, other: { pt: 56 } } },
});

/**
 * The `~` selectors reach only siblings that come later, so the input must stay before the label
 * and both directly inside this container.
 */
const Container = styled('div', {
  position: 'relative',
  '& > input:checked ~ label': { borderColor: tokens.radioButton.colorActive },
  '& > input:focus-visible ~ label': { outline: 'var(--focus-outline)', boxShadow: tokens.boxShadow.radioBlock },
  '& > input:disabled ~ label': {
    background: tokens.radioButton.backgroundDisabled,
    color: tokens.color.textGray,
    cursor: tokens.cursor.disabled,
  },
});

const Bullet = styled('input', {
  ...circle(32),
  position: 'absolute',
  top: 16,
  left: 16,
  zIndex: 1,
  cursor: 'pointer',
});

type Props = {
  name?: string;
  /**
   * Must be unique on the page: the card's `htmlFor` finds the input by it.
   */
  id: string;
  label?: ReactNode;
  checked: boolean;
  onChange: ChangeEventHandler<HTMLInputElement>;
  dataAttr: string;
  tabIndex?: number;
  disabled?: boolean;
  css?: Style;
  autoFocus?: boolean;
  /**
   * Only the exact text `MEDIUM`, or no size, gives the medium card; any other text gives the
   * smaller top padding.
   */
  size?: string;
  children?: ReactNode;
};

/** A card that is picked as a whole. */
export function RadioButton(props: Props) {
  const { name, id, label = '', checked, onChange, dataAttr, tabIndex, disabled, autoFocus = false } = props;
  const input = { name, id, checked, onChange, tabIndex, disabled, autoFocus };
  return (
    <Container data-test={`${dataAttr}-container`} css={props.css}>
      <Bullet {...input} type="radio" />
      <Card
        htmlFor={id}
        size={(props.size ?? 'MEDIUM') === 'MEDIUM' ? 'medium' : 'other'}
        data-test={`${dataAttr}-btn`}
        data-active={checked}
        aria-disabled={disabled}
      >
        <Text as="div" variant="fieldLabel" css={{ minH: 20 }}>
          {label}
        </Text>
        <Box css={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>{props.children}</Box>
      </Card>
    </Container>
  );
}
