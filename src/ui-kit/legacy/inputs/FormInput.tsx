/*
 * Lays out a label, a field and a hint on a grid with named areas. The variant picks the map of
 * areas, and each part names its own area, so the same markup serves both layouts. A missing label
 * or hint isn't rendered at all. The field itself comes in as `children` and must carry the same
 * `id`, or the label won't focus it.
 */
import type { ReactNode } from 'react';
import { Grid, Text, type TextVariant } from '../primitives/index.ts';
import { Box, tokens } from '../styles/index.ts';

type Props = {
  /** Of the field that the label belongs to. */
  id: string;
  label?: ReactNode;
  info?: ReactNode;
  colorLabel?: string;
  infoVariant?: TextVariant;
  variant?: 'vertical' | 'horizontal';
  variantLabel?: TextVariant;
  children: ReactNode;
};

/**
 * Both maps share two columns: the vertical one spans them in each row, the horizontal one puts
 * the hint under the input and leaves the cell under the label empty.
 */
const AREAS = {
  vertical: '"label label" "input input" "info info"',
  horizontal: '"label input" ". info"',
};

export function FormInput(props: Props) {
  const { id, label, info, colorLabel = tokens.color.textSecondary, variant = 'vertical', children } = props;
  return (
    <Grid
      data-test="input-container"
      css={{
        gridTemplateAreas: AREAS[variant],
        gridTemplateColumns: 'minmax(132px, auto) minmax(0, 1fr)',
        columnGap: 16,
        rowGap: 4,
      }}
    >
      {label && (
        <Text
          as="label"
          htmlFor={id}
          variant={props.variantLabel ?? 'inputLabel'}
          css={{ gridArea: 'label', alignSelf: 'center', mb: 0, color: colorLabel }}
        >
          {label}
        </Text>
      )}
      <Box css={{ gridArea: 'input', minW: 0 }}>{children}</Box>
      {info && (
        <Text
          variant={props.infoVariant ?? 'inputInfo'}
          css={{ gridArea: 'info', alignSelf: 'start', color: tokens.color.textSecondary }}
        >
          {info}
        </Text>
      )}
    </Grid>
  );
}
