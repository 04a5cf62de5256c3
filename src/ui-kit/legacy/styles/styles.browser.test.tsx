/*
 * Checks the style helpers in a real browser, since most assertions read what getComputedStyle
 * resolves after the rules are rendered. Elements are found by id, so ids stay unique within a
 * test. The first test needs no page and calls getSpaces directly.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Box, css, keyframes, styled } from './index.ts';
import { getSpaces } from './shorthands.ts';

const look = (id: string) => getComputedStyle(document.getElementById(id)!);

test('a space is given for one, two, three or four sides', () => {
  // One side goes in as a bare number, several as a list.
  const cases = [[8], [4, 8], [1, 2, 3], [1, 2, 3, 4]].map((sides) =>
    getSpaces(sides.length === 1 ? (sides[0] as number) : sides),
  );
  expect(cases).toEqual([
    [8, 8, 8, 8],
    [4, 8, 4, 8],
    [1, 2, 3, 2],
    [1, 2, 3, 4],
  ]);
  // A list of one is refused although the bare number 8 passes above.
  for (const sides of [[], [8], [1, 2, 3, 4, 5]]) {
    expect(() => getSpaces(sides)).toThrow(`incorrect values length ${sides.length}`);
  }
});

test('shorthands, pixels and plain numbers', async () => {
  await render(
    <Box
      id="box"
      css={{ display: 'grid', w: 300, p: [1, 2, 3], m: '4px', colg: 12, rowg: 5, cols: 3, lh: '24px', opacity: 0.5 }}
    />,
  );
  const { width, padding, margin, gap, lineHeight, opacity, gridTemplateColumns } = look('box');
  expect([width, padding, margin, gap, lineHeight, opacity]).toEqual([
    '300px',
    '1px 2px 3px',
    '4px',
    '5px 12px',
    '24px',
    '0.5',
  ]);
  // The browser reports resolved track widths, so equal columns leave a single distinct value.
  expect(new Set(gridTemplateColumns.split(' ')).size).toBe(1);
});

/**
 * Each rule has a red value or an outline offset of its own, so the computed style tells which
 * rule won.
 */
const Segment = styled('button', {
  color: 'rgb(1, 0, 0)',
  variants: {
    active: { true: { color: 'rgb(2, 0, 0)' }, false: { outlineOffset: 2 } },
    theme: { blue: { outlineOffset: 3 }, plain: {} },
  },
  compoundVariants: [{ active: true, theme: 'blue', css: { color: 'rgb(3, 0, 0)' } }],
  defaultVariants: { theme: 'blue' },
});

test('a compound wins over a variant, a variant over the base, the caller over all; none of it reaches the element', async () => {
  const Wider = styled(Segment, { color: 'rgb(5, 0, 0)', '@bp1': { w: 100 }, '&:disabled': { outlineOffset: 9 } });
  await render(
    <>
      <Segment id="base" />
      <Segment id="variant" active theme="plain" />
      <Segment id="compound" active />
      <Segment id="caller" active css={{ color: 'rgb(4, 0, 0)' }} />
      <Wider id="made-from" active disabled className="own" />
      <Box id="picture" as="img" alt="" src="data:," />
    </>,
  );
  const ids = ['base', 'variant', 'compound', 'caller', 'made-from'];
  // Red 1 is the base, 2 the variant, 3 the compound, 4 the caller's css and 5 the outer styled
  // element.
  expect(ids.map((id) => look(id).color)).toEqual([1, 2, 3, 4, 5].map((red) => `rgb(${red}, 0, 0)`));
  // The base has 3px from the default blue theme; the disabled rule of Wider overrides that with
  // 9px.
  expect(['base', 'made-from'].map((id) => look(id).outlineOffset)).toEqual(['3px', '9px']);
  // The variant active chose classes but must not become an attribute of the button.
  expect(document.getElementById('compound')!.getAttributeNames().sort()).toEqual(['class', 'id']);
  expect(document.getElementById('made-from')!.className).toMatch(/ own$/);
  expect(document.getElementById('picture')!.outerHTML).toBe('<img id="picture" alt="" src="data:,">');

  expect(look('made-from').width).not.toBe('100px');
  await page.viewport(1200, 768);
  expect(look('made-from').width).toBe('100px');
  // The next test would otherwise start at the width of 1200.
  await page.viewport(1366, 768);
});

test('a set of rules serves several elements; equal rules are written once', async () => {
  const field = css({ h: 40, variants: { size: { big: { h: 56 } } } });
  const Field = styled('input', field);
  await render(
    <>
      <Field id="made" size="big" aria-label="made" />
      <input id="classes" className={field({ size: 'big' })} aria-label="classes" />
    </>,
  );
  expect([look('made').height, look('classes').height]).toEqual(['56px', '56px']);
  expect(document.getElementById('made')!.className).toBe(document.getElementById('classes')!.className);
  // Equal steps in two separate objects must give the same animation name.
  expect(keyframes({ '50%': { opacity: 0 } })).toBe(keyframes({ '50%': { opacity: 0 } }));
});
