/*
 * Checks in a real browser that a cut-off text gets a title under the pointer and loses it once it
 * fits.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { showCutTexts } from './cut-texts.ts';

const place = { width: 80, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' } as const;
const Names = ({ name }: { name: string }) => (
  <>
    <div style={place}>
      <span data-test="name">{name}</span>
    </div>
    <p data-test="other">—</p>
  </>
);

test('a text that is cut off shows itself whole under the pointer, for as long as it is cut', async () => {
  showCutTexts();
  const { rerender } = await render(<Names name="Константинопольская" />);
  const name = page.getByTestId('name');
  await name.hover();
  await expect.element(page.getByTitle('Константинопольская')).toBeVisible();
  await rerender(<Names name="Ким" />);
  // The title is looked at again only on pointerover, so the pointer has to leave the name and
  // come back after the shorter text is drawn.
  await page.getByTestId('other').hover();
  await name.hover();
  await expect.poll(() => document.querySelectorAll('[title]').length).toBe(0);
});
