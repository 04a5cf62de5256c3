/*
 * Renders a pressable picture that also answers Ctrl+E while it has focus, leaving clicks and
 * plain Enter to PictureButton.
 */
import { suppressEvent } from '#shared/keyboard/events.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { PictureButton } from './PictureButton.tsx';
import type { RowButtonProps } from './row-button.ts';

export function ElectronicCheckEditButton({ isActive, display = 'block', ...button }: RowButtonProps) {
  return (
    <PictureButton
      {...button}
      picture={isActive ? 'check-icon_a.svg' : 'check-icon.svg'}
      alt="check-icon"
      testId="electronic-cheque-button"
      style={{ display }}
      onKeyDown={(event) => {
        // Other keys pass untouched to PictureButton's own Enter check. Ctrl+E works even at
        // tabIndex -1, where Enter doesn't.
        if (!event.ctrlKey || event.code !== KeyboardKeys.E) return;
        suppressEvent(event);
        button.onClick();
      }}
    />
  );
}
