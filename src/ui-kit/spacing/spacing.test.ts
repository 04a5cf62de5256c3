/*
 * Checks that classes follow the key order of the props object, that 0 counts as a value, and that
 * undefined and unlisted keys give no class.
 */
import { expect, test } from 'vitest';
import { convertPropsToClassnames, SPACING_ATTR_NAMES } from './spacing.ts';

test('spacing properties become classes in the order of the properties', () => {
  const props = { gap: 12, mt: 0, id: 'x', p: undefined, px: 8 };
  expect(convertPropsToClassnames(props, SPACING_ATTR_NAMES)).toEqual(['gap-12', 'mt-0', 'px-8']);
});
