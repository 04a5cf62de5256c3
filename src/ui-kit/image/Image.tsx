import { clsx } from 'clsx';
import { type ComponentPropsWithoutRef, useEffect, useRef, useState } from 'react';
import styles from './Image.module.css';
import { getThresholdKey, observeImage } from './observe-image.ts';
import product from './product.svg';
import { type LoadImage, useImageAddress } from './use-image-address.ts';

type Props = Omit<ComponentPropsWithoutRef<'img'>, 'src' | 'onLoad' | 'onError'> & {
  src?: string | null;
  /** Loads only once the picture comes into view within `root`. */
  lazy?: boolean;
  root?: Element | null;
  loadImage?: LoadImage;
  /** Shown when there is no picture, or none can be had. */
  fallbackSrc?: string;
};

const THRESHOLD_KEY = getThresholdKey(0);
// Half a screen of the list ahead, so that scrolling rarely meets an empty picture.
const ROOT_MARGIN = '300px 0px';

export function Image(props: Props) {
  const { src, lazy, root, loadImage, fallbackSrc, alt = '', className, ...attributes } = props;
  const element = useRef<HTMLImageElement>(null);
  const [visible, setVisible] = useState(!lazy);

  useEffect(() => {
    if (visible || !element.current) return;
    return observeImage(element.current, () => setVisible(true), {
      root,
      rootMargin: ROOT_MARGIN,
      thresholdKey: THRESHOLD_KEY,
    });
  }, [visible, root]);

  const picture = useImageAddress(visible ? src : undefined, loadImage);
  const waiting = visible ? picture.state === 'loading' : Boolean(src);
  return (
    <img
      {...attributes}
      ref={element}
      alt={alt}
      src={waiting ? undefined : (picture.address ?? fallbackSrc)}
      className={clsx(styles.image, waiting && styles.waiting, className)}
      onLoad={picture.onLoad}
      onError={picture.address ? picture.onError : undefined}
    />
  );
}

Image.FALLBACKS = { product };
