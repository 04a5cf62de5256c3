/*
 * A div with grid display and shorthands for flow and alignment. It has no default variants, so
 * CSS defaults apply to what is left out. `align` places items within their rows, while `justify`
 * shifts the columns as a whole.
 */
import { styled } from '../styles/index.ts';

export const Grid = styled('div', {
  display: 'grid',
  variants: {
    flow: {
      row: { gridAutoFlow: 'row' },
      column: { gridAutoFlow: 'column' },
      dense: { gridAutoFlow: 'dense' },
      rowDense: { gridAutoFlow: 'row dense' },
      columnDense: { gridAutoFlow: 'column dense' },
    },
    align: {
      start: { alignItems: 'start' },
      center: { alignItems: 'center' },
      end: { alignItems: 'end' },
      stretch: { alignItems: 'stretch' },
      baseline: { alignItems: 'baseline' },
    },
    justify: {
      start: { justifyContent: 'start' },
      center: { justifyContent: 'center' },
      end: { justifyContent: 'end' },
      between: { justifyContent: 'space-between' },
    },
  },
});
