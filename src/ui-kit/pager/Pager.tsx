/*
 * Draws two buttons that move through a list by one page of rows. The pager holds no position
 * itself: a click computes the next `offset` and hands it to `setOffset`, and nothing moves until
 * the caller passes the new one back.
 */
import { clsx } from 'clsx';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import type { SpacingValue } from '../spacing/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Pager.module.css';

type Props = {
  /** All three in rows; `offset` is the first row shown. */
  pageSize: number;
  total: number;
  offset: number;
  setOffset: (offset: number) => void;
  enabled?: boolean;
  /** Of the backward and the forward button. */
  tabIndexes?: readonly [number, number];
  analyticsPagination?: (event: 'navigation-left' | 'navigation-right') => void;
  mode?: 'default' | 'fullWidth';
  gap?: SpacingValue;
  className?: string;
};

export function Pager(props: Props) {
  const { pageSize, total, offset, setOffset, enabled = true, tabIndexes, analyticsPagination } = props;
  // A caller's `className` replaces the default one instead of joining it. It also works as a
  // switch: "fix-weight" anywhere in it adds a style below.
  const { mode = 'default', gap = 12, className = 'b-navigation' } = props;

  const goBackward = () => {
    // A first page that isn't full still leads to row 0: from offset 5 with pages of 10 the result
    // is 0, not -5.
    setOffset(Math.max(0, offset - pageSize));
    analyticsPagination?.('navigation-left');
  };
  const goForward = () => {
    setOffset(Math.min(total, offset + pageSize));
    analyticsPagination?.('navigation-right');
  };

  // With 45 rows in pages of 20 the offsets run 0, 20, 40; at 40 the forward button is disabled,
  // since 45 <= 60.
  return (
    <Flex
      gap={gap}
      className={clsx(
        styles.pager,
        offset === 0 && total <= pageSize && styles.single,
        className.includes('fix-weight') && styles.fixWeight,
        mode === 'fullWidth' && styles.fullWidth,
        className,
      )}
    >
      <Button
        view="outlined-info"
        testId="backward-button"
        aria-label={sharedUiTxt('pager.backward')}
        disabled={!enabled || offset <= 0}
        tabIndex={tabIndexes?.[0]}
        onClick={goBackward}
      >
        <Icon data={Icons.NavigationLeft} size={24} />
      </Button>
      <Button
        view="outlined-info"
        testId="forward-button"
        aria-label={sharedUiTxt('pager.forward')}
        disabled={!enabled || total <= offset + pageSize}
        tabIndex={tabIndexes?.[1]}
        onClick={goForward}
      >
        <Icon data={Icons.NavigationRight} size={24} />
      </Button>
    </Flex>
  );
}
