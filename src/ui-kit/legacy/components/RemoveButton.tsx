/*
 * Draws the remove picture on top of PictureButton and adds the attributes for the action log.
 */
import { clsx } from 'clsx';
import { actionLogProps } from '#shared/page/action-log.ts';
import { PictureButton } from './PictureButton.tsx';

type Props = {
  tabIndex?: number;
  /** Each press stands in the log under it; under none without it. */
  logId?: string;
  className?: string;
  onClick: () => void;
};

/**
 * At the default tabIndex -1 Tab skips it and PictureButton ignores Enter. A given className
 * replaces `pull-xs-right`, but `remove-ico` stays.
 */
export function RemoveButton({ tabIndex = -1, logId = '', className = 'pull-xs-right', onClick }: Props) {
  return (
    <PictureButton
      {...actionLogProps(logId)}
      picture="product-grid-remove.svg"
      alt="remove-ico"
      testId="remove-button"
      tabIndex={tabIndex}
      className={clsx(className, 'remove-ico')}
      onClick={onClick}
    />
  );
}
