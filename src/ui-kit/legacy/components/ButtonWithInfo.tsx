import { clsx } from 'clsx';
import type { KeyboardEvent, ReactNode, Ref } from 'react';
import { suppressEvent } from '#shared/keyboard/events.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { type PictureName, pictures } from '../../images/pictures.ts';
import styles from './ButtonWithInfo.module.css';

type Props = {
  ref?: Ref<HTMLDivElement>;
  id?: string;
  testId?: string;
  name: string;
  imgActive: PictureName;
  imgInactive: PictureName;
  /** What the button is about now: the chosen cashier, the points. */
  value?: ReactNode;
  enabled?: boolean;
  /** Takes presses also while it isn't enabled; Tab passes it by then. */
  alwaysClickable?: boolean;
  /** The value is the usual one, so nothing is marked. */
  optionalActive?: boolean;
  tabIndex?: number;
  className?: string;
  extraStyles?: string;
  onClick: () => void;
};

export function ButtonWithInfo(props: Props) {
  const { name, value, enabled, tabIndex, className = 'button', onClick } = props;
  const disabled = !props.alwaysClickable && !enabled;
  const active = !disabled && Boolean(value) && !props.optionalActive;
  const picture = <img src={pictures[active ? props.imgActive : props.imgInactive]} alt="" title={name} />;

  const pressByKey = (event: KeyboardEvent) => {
    // With Ctrl it is the page's: it pays, or finishes the window.
    if (disabled || event.ctrlKey) return;
    if (event.code !== KeyboardKeys.Enter && event.code !== KeyboardKeys.NumpadEnter) return;
    suppressEvent(event);
    onClick();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button would click once more on its own at Enter
    <div
      ref={props.ref}
      role="button"
      id={props.id}
      data-test={props.testId}
      tabIndex={enabled ? tabIndex : -1}
      aria-disabled={disabled || undefined}
      className={clsx(className, styles.box, props.extraStyles, { active, disabled })}
      onClick={() => !disabled && onClick()}
      onKeyDown={pressByKey}
    >
      {value ? (
        <div className={styles.row}>
          {picture}
          <span className={styles.name} title={name}>
            {' '}
            {name}
          </span>
          <span className={styles.value}>{value}</span>
        </div>
      ) : (
        <>
          {picture} {name}
        </>
      )}
    </div>
  );
}
