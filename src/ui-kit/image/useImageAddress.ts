import { useCallback, useEffect, useRef, useState } from 'react';

export type LoadImage = (address: string) => Promise<Blob | null | undefined>;

type Picture = { state: 'loading' | 'empty' | 'failed' } | { state: 'ready'; address: string };

/**
 * The address to show in an img element: `src` itself or, with a loader, an object address of the loaded data.
 * The object address is released once the picture is shown, fails or goes; hand `onLoad` and `onError` to the element.
 */
export function useImageAddress(src: string | null | undefined, loadImage?: LoadImage) {
  const [picture, setPicture] = useState<Picture>({ state: 'loading' });
  const objectAddress = useRef<string>(undefined);
  const loader = useRef(loadImage);
  loader.current = loadImage;

  const release = useCallback(() => {
    if (objectAddress.current) URL.revokeObjectURL(objectAddress.current);
    objectAddress.current = undefined;
  }, []);

  useEffect(() => {
    if (!src) {
      setPicture({ state: 'empty' });
      return;
    }
    if (!loader.current) {
      setPicture({ state: 'ready', address: src });
      return;
    }
    let wanted = true;
    setPicture({ state: 'loading' });
    loader.current(src).then(
      (data) => {
        if (!wanted) return;
        if (!data) {
          setPicture({ state: 'empty' });
          return;
        }
        objectAddress.current = URL.createObjectURL(data);
        setPicture({ state: 'ready', address: objectAddress.current });
      },
      () => {
        if (wanted) setPicture({ state: 'failed' });
      },
    );
    return () => {
      wanted = false;
      release();
    };
  }, [src, release]);

  const onError = useCallback(() => {
    release();
    setPicture({ state: 'failed' });
  }, [release]);

  return { ...picture, onLoad: release, onError };
}
