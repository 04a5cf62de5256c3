export { convertPropsToClassnames, type SpacingProps, type SpacingValue, useSpacingClassnames } from './spacing.ts';
