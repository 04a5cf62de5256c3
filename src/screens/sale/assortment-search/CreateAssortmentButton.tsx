/*
 * Draws the plus button that starts the creation of a product, or nothing where that is not
 * allowed.
 */
import { pictures } from '#ui-kit/images/pictures.ts';
import { keepFocus } from '#ui-kit/legacy/primitives/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import styles from './AssortmentSearch.module.css';

type Props = { onClick: () => void; allowCreateAssortment: boolean };

/**
 * Tab skips the button, and a press on it goes through keepFocus. The click event is not handed
 * on: the caller's onClick gets no argument.
 */
export function CreateAssortmentButton({ onClick, allowCreateAssortment }: Props) {
  if (!allowCreateAssortment) return null;
  return (
    <button
      type="button"
      data-log-id="create-product"
      tabIndex={-1}
      className={styles.create}
      title={uikitTxt('product-list.create-button')}
      onMouseDown={keepFocus}
      onClick={() => onClick()}
    >
      <img
        src={pictures['plus-icon.svg']}
        alt={uikitTxt('product-list.create-button')}
        data-test="new-assortment-create-menu-button"
      />
    </button>
  );
}
