/*
 * Shows a picture in a 48 by 48 box that is hidden while the hook's state is "empty". The error
 * handler is attached only when there is an address that could fail.
 */
import { type LoadImage, useImageAddress } from '../../image/use-image-address.ts';
import { Box } from '../styles/index.ts';

export function LoadableImage({ url, loadImage }: { url: string; loadImage?: LoadImage }) {
  const picture = useImageAddress(url, loadImage);
  return (
    <Box css={{ w: 48, h: 48 }} hidden={picture.state === 'empty'}>
      <img
        alt=""
        width={48}
        height={48}
        src={picture.address}
        style={{ objectFit: 'contain' }}
        onLoad={picture.onLoad}
        onError={picture.address ? picture.onError : undefined}
      />
    </Box>
  );
}
