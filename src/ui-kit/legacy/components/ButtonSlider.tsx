import type { ComponentProps } from 'react';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { IconButton } from '../primitives/index.ts';
import { tokens } from '../styles/index.ts';

type Props = Omit<ComponentProps<typeof IconButton>, 'icon'> & { side: 'left' | 'right' };

/** A tall button at the side of what it moves. */
export function ButtonSlider({ side, css, style, ...button }: Props) {
  const isLeft = side === 'left';
  const radius = tokens.borderRadius.rounded;
  return (
    <IconButton
      aria-label={sharedUiTxt(isLeft ? 'pager.backward' : 'pager.forward')}
      {...button}
      icon="arrowRight"
      // Turned as a whole, whatever the caller's rules say.
      style={{ ...style, rotate: isLeft ? '180deg' : undefined }}
      css={{
        w: 40,
        h: 308,
        // Seen at the left end of both.
        borderRadius: isLeft ? `0 ${radius} ${radius} 0` : `${radius} 0 0 ${radius}`,
        background: tokens.color.backgroundDefault,
        '&:disabled': { background: tokens.color.baseGrey20 },
        ...css,
      }}
    />
  );
}
