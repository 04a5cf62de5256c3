import { useCallback, useEffect, useRef, useState } from 'react';

export type LoadImage = (address: string) => Promise<Blob | null | undefined>;

type Picture = { state: 'loading' | 'empty' | 'failed'; address?: undefined } | { state: 'ready'; address: string };

/** What is new on the screen is drawn first: the addresses of a list's pictures take longer than the list itself. */
const afterDrawing = <Data>(data: Data) =>
  new Promise<Data>((resolve) => requestIdleCallback(() => resolve(data), { timeout: 100 }));

/**
 * The address to show in an img element: `src` itself or, with a loader, an object address of the loaded data.
 * The object address is released once the picture is shown, fails or goes; hand `onLoad` and `onError` to the element.
 */
export function useImageAddress(src: string | null | undefined, loadImage?: LoadImage) {
  const [outcome, setOutcome] = useState<Picture & { src: string }>();
  const objectAddress = useRef<string>(undefined);
  const loader = useRef(loadImage);
  loader.current = loadImage;
  const hasLoader = Boolean(loadImage);

  const release = useCallback(() => {
    if (objectAddress.current) URL.revokeObjectURL(objectAddress.current);
    objectAddress.current = undefined;
  }, []);

  useEffect(() => {
    if (!src || !hasLoader) return;
    let wanted = true;
    loader
      .current?.(src)
      .then(afterDrawing)
      .then(
        (data) => {
          if (!wanted) return;
          if (!data) return setOutcome({ src, state: 'empty' });
          objectAddress.current = URL.createObjectURL(data);
          setOutcome({ src, state: 'ready', address: objectAddress.current });
        },
        () => wanted && setOutcome({ src, state: 'failed' }),
      );
    return () => {
      wanted = false;
      release();
    };
  }, [src, hasLoader, release]);

  const onError = useCallback(() => {
    release();
    if (src) setOutcome({ src, state: 'failed' });
  }, [src, release]);

  return { ...pictureOf(src, hasLoader, outcome), onLoad: release, onError };
}

function pictureOf(src: string | null | undefined, hasLoader: boolean, outcome?: Picture & { src: string }): Picture {
  if (!src) return { state: 'empty' };
  if (outcome?.src === src) return outcome;
  return hasLoader ? { state: 'loading' } : { state: 'ready', address: src };
}
