import type { ComponentPropsWithRef } from 'react';
import { isSingleKeyPressed } from '#shared/keyboard/events.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { type PictureName, pictures } from '../../images/pictures.ts';
import './components.css';

type Props = Omit<ComponentPropsWithRef<'div'>, 'onClick'> & {
  picture: PictureName;
  alt: string;
  testId: string;
  onClick?: () => void;
};

/** A picture to press; Enter does the same while it is a stop of Tab. */
export function PictureButton({ picture, alt, testId, tabIndex, onClick, onKeyDown, ...box }: Props) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: the keys that it takes are not those of a button
    <div
      role="button"
      {...box}
      tabIndex={tabIndex}
      data-test={testId}
      onClick={() => onClick?.()}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        if (event.code === KeyboardKeys.Enter && isSingleKeyPressed(event) && tabIndex !== -1) onClick?.();
      }}
    >
      <img src={pictures[picture]} alt={alt} />
    </div>
  );
}
