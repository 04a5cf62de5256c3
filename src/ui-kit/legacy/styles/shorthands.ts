/**
 * Defines the short property names of the legacy styles as functions from a value to full CSS
 * properties. They only rename and spread values; numbers mostly stay numbers, and the code that
 * writes the CSS decides whether to add a unit.
 */
type Length = number | string;
type Sides = readonly [top: Length, right: Length, bottom: Length, left: Length];
type Spaces = Length | readonly Length[];

/** The four sides of a space: top, right, bottom, left. */
export function getSpaces(values: Spaces): Sides {
  if (!Array.isArray(values)) return [values, values, values, values] as Sides;
  // Missing sides are filled in as in CSS: `[8, 16]` gives 8, 16, 8, 16 and `[1, 2, 3]` gives 1,
  // 2, 3, 2.
  const [top, right, bottom = top, left = right] = values;
  // A list of one is refused as well; a single value must be passed without a list.
  if (values.length < 2 || values.length > 4) throw new Error(`incorrect values length ${values.length}`);
  return [top, right, bottom, left];
}

/** Sets each of these properties to the one value. */
const each =
  (...properties: string[]) =>
  (value: Length): Record<string, Length> =>
    Object.fromEntries(properties.map((property) => [property, value]));

const sides =
  (property: 'padding' | 'margin') =>
  (values: Spaces): Record<string, Length> => {
    const [top, right, bottom, left] = getSpaces(values);
    return {
      [`${property}Top`]: top,
      [`${property}Right`]: right,
      [`${property}Bottom`]: bottom,
      [`${property}Left`]: left,
    };
  };

export const legacySizes = {
  w: each('width'),
  h: each('height'),
  minW: each('minWidth'),
  maxW: each('maxWidth'),
  minH: each('minHeight'),
  maxH: each('maxHeight'),
};

export const legacySpaces = {
  p: sides('padding'),
  m: sides('margin'),
  px: each('paddingLeft', 'paddingRight'),
  py: each('paddingTop', 'paddingBottom'),
  pl: each('paddingLeft'),
  pr: each('paddingRight'),
  pt: each('paddingTop'),
  pb: each('paddingBottom'),
  mx: each('marginLeft', 'marginRight'),
  my: each('marginTop', 'marginBottom'),
  ml: each('marginLeft'),
  mr: each('marginRight'),
  mt: each('marginTop'),
  mb: each('marginBottom'),
  g: each('gap'),
  // Unlike `g`, these two write the unit themselves and so take plain numbers only.
  colg: (width: number) => ({ gridColumnGap: `${width}px` }),
  rowg: (height: number) => ({ gridRowGap: `${height}px` }),
};

export const gridTemplate = {
  rows: (count: number) => ({ gridTemplateRows: `repeat(${count}, 1fr)` }),
  cols: (count: number) => ({ gridTemplateColumns: `repeat(${count}, 1fr)` }),
};

/**
 * A number stays a factor, since `lineHeight` gets no unit; a height in pixels must be text, such
 * as `22px`.
 */
export const legacyLineHeights = { lh: each('lineHeight') };
