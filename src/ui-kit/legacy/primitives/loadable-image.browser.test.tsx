/*
 * Checks the box of `LoadableImage` in a real browser for the ways a load can end: no data, a
 * failure, data that comes after unmounting, and a plain address without a loader.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { pictures } from '../../images/pictures.ts';
import { LoadableImage } from './index.ts';

test('no data hides the box, a failure leaves it empty, an image that is gone by then makes no address', async () => {
  const createAddress = vi.spyOn(URL, 'createObjectURL');
  // Replaced by the resolver of the `late` promise, so the test itself decides when that image
  // arrives.
  let arrive: (data: Blob) => void = () => {};
  const loadImage = (address: string) => {
    if (address === 'failed') return Promise.reject(new Error('no network'));
    return address === 'late' ? new Promise<Blob>((resolve) => (arrive = resolve)) : Promise.resolve(null);
  };
  const { container, unmount } = await render(
    <>
      {['none', 'failed', 'late'].map((url) => (
        <LoadableImage key={url} url={url} loadImage={loadImage} />
      ))}
      <LoadableImage url={pictures['cross.svg']} />
    </>,
  );
  const boxes = () => (Array.from(container.children) as HTMLElement[]).map((box) => box.offsetHeight);
  // In the order of rendering: `none` collapses to 0, while the failed, the waiting and the
  // directly addressed image keep 48 pixels.
  await expect.poll(boxes).toEqual([0, 48, 48, 48]);
  expect(Array.from(container.querySelectorAll('img'), (image) => image.getAttribute('src')).at(-1)).toBe(
    pictures['cross.svg'],
  );
  await unmount();
  arrive(new Blob());
  // Gives the handlers of the resolved promise a turn before the check.
  await Promise.resolve();
  expect(createAddress).not.toHaveBeenCalled();
});
