/*
 * Switches between a spinner and the real content. The children are unmounted while `loading` is
 * set, so state they hold is lost when loading starts again; the outer div stays in both cases.
 */
import type { ReactNode } from 'react';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import './components.css';

/**
 * The label gives the empty div a name for screen readers.
 */
export function Spinner() {
  return (
    <div
      role="img"
      aria-label={sharedUiTxt('loader.loading-indicator')}
      data-test="spinner"
      className="spiner loader"
    />
  );
}

type Props = { loading?: boolean; testId?: string; children?: ReactNode };

/** Its children, or the spinner while they are loading. */
export function Preloader({ loading, testId, children }: Props) {
  return (
    <div data-test={testId}>
      {loading ? (
        <div data-test="preloader" className="init">
          <div className="container">
            <div className="content">
              <Spinner />
            </div>
          </div>
        </div>
      ) : (
        children
      )}
    </div>
  );
}
