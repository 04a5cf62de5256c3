/*
 * Renders a pressable picture that switches to its `_a` variant while `isActive` is set; clicks
 * and Enter are left to PictureButton.
 */
import { PictureButton } from './PictureButton.tsx';
import type { RowButtonProps } from './row-button.ts';

export function DescriptionEditButton({ isActive, display = 'block', ...button }: RowButtonProps) {
  return (
    <PictureButton
      {...button}
      picture={isActive ? 'product-grid-description_a.svg' : 'product-grid-description.svg'}
      alt="product-description"
      testId="description-input-button"
      style={{ display }}
    />
  );
}
