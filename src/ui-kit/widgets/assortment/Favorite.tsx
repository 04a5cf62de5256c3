/*
 * Draws a star button that shows isOn and reports a click. It does not switch itself: the star
 * changes once the parent passes a new isOn.
 */
import { clsx } from 'clsx';
import { Icon, keepFocus } from '../../legacy/primitives/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import styles from './Favorite.module.css';

type Props = { isOn: boolean; onChange?: () => void; className?: string };

/** The star of a product; its click stays its own. */
export function Favorite({ isOn, onChange, className }: Props) {
  // The negative tabIndex keeps the star out of the tab order.
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-pressed={isOn}
      aria-label={uikitTxt('product-list.favorite')}
      title={uikitTxt('product-list.favorite')}
      data-test={isOn ? 'product-favorite-on' : 'product-favorite-off'}
      data-log-id={isOn ? 'product-favorite-on' : 'product-favorite-off'}
      className={clsx(styles.favorite, className)}
      onMouseDown={keepFocus}
      onClick={(event) => {
        // Otherwise the click would also reach the click handlers of the elements around the star.
        event.stopPropagation();
        // Without onChange the click is still stopped and has no effect.
        onChange?.();
      }}
    >
      <Icon name={isOn ? 'favoriteOn' : 'favoriteOff'} />
    </button>
  );
}
