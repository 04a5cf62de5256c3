/*
 * Draws the menu button, which tabIndex -1 keeps out of the Tab order.
 */
import { clsx } from 'clsx';
import { pictures } from '../../images/pictures.ts';
import './components.css';

type Props = { active?: boolean; onClick: () => void };

/** Only names the shortcut: the screens bind Ctrl+Q themselves. */
export function MenuButton({ active, onClick }: Props) {
  // The arrow around onClick drops the click event, so a handler with optional parameters isn't
  // handed one by accident.
  return (
    <button
      type="button"
      tabIndex={-1}
      title="Ctrl+Q"
      aria-label="Ctrl+Q"
      data-test="menu-button"
      data-log-id="menu-button"
      className={clsx('menu', 'sales-menu', active && 'alert')}
      onClick={() => onClick()}
    >
      <img src={pictures['header-menu.svg']} alt="" />
    </button>
  );
}
