/*
 * Keeps one table of flex properties and derives from it the property types, the CSS classes and
 * the list of names to filter. The rules are built and adopted once, when the module loads; after
 * that useFlexContainerProps only turns properties into names of these classes.
 */
import { convertPropsToClassnames, SPACING_VALUES, withoutProps } from '../spacing/spacing.ts';
import { adoptStyles } from '../styles/adopt-styles.ts';

const ALIGNMENTS = ['center', 'start', 'end', 'flex-start', 'flex-end', 'stretch', 'baseline'] as const;
const DISTRIBUTIONS = [...ALIGNMENTS, 'space-between', 'space-around', 'space-evenly'] as const;

/**
 * A value added here gets both its type and its class. The const assertion keeps the values
 * literal; without it FlexProps would accept any string or number.
 */
const FLEX_STYLES = {
  basis: { style: 'flex-basis', values: [0, 'auto', 'content'] },
  shrink: { style: 'flex-shrink', values: [0, 1] },
  alignItems: { style: 'align-items', values: ALIGNMENTS },
  alignContent: { style: 'align-content', values: DISTRIBUTIONS },
  justifyContent: { style: 'justify-content', values: DISTRIBUTIONS },
  justifyItems: { style: 'justify-items', values: ALIGNMENTS },
  direction: { style: 'flex-direction', values: ['row', 'column', 'row-reverse', 'column-reverse'] },
  columnGap: { style: 'column-gap', values: SPACING_VALUES },
} as const;

type FlexName = keyof typeof FLEX_STYLES;
/** Only values that have a class, so that a wrong one doesn't compile instead of doing nothing. */
export type FlexProps = { [Name in FlexName]?: (typeof FLEX_STYLES)[Name]['values'][number] };

const FLEX_PROPS_NAMES = Object.keys(FLEX_STYLES) as FlexName[];

/**
 * Gives rules such as .alignItems-center{align-items:center} and .shrink-0{flex-shrink:0}. Only
 * columnGap gets px, since its values are bare lengths.
 */
const rules = Object.entries(FLEX_STYLES).flatMap(([name, { style, values }]) =>
  values.map((value) => `.${name}-${value}{${style}:${value}${name === 'columnGap' ? 'px' : ''}}`),
);
adoptStyles(`@layer kit.spacing{${rules.join('')}}`);

const filterFlexProps = <Props extends object>(props: Props) => withoutProps(props, FLEX_PROPS_NAMES);

export function useFlexContainerProps(props: object) {
  return { flexClassnames: convertPropsToClassnames(props, FLEX_PROPS_NAMES), filterFlexProps };
}
