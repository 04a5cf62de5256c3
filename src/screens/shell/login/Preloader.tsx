/*
 * Shows a loader in place of the children while `loading` is true; they are unmounted meanwhile,
 * so their own state starts anew afterwards.
 */
import type { ReactNode } from 'react';
import { Flex, Loader } from '#ui-kit/index.ts';

/** Stands in for a screen while something loads. */
export function Preloader({ children, testId, loading }: { children: ReactNode; testId: string; loading: boolean }) {
  return (
    <div data-test={testId}>
      {loading ? (
        <Flex centerContent data-test="preloader">
          <Loader />
        </Flex>
      ) : (
        children
      )}
    </div>
  );
}
