import type { ComponentType, Ref } from 'react';
import { isFeatureFlagEnabled } from '../state.ts';
import type { Flag } from '../table.ts';
import { useFeatureFlag } from './use-feature-flag.ts';

type Options<Props, FallbackProps> = {
  flag: Flag;
  /** Shown while the flag is off; nothing is when absent. */
  fallback?: ComponentType<FallbackProps>;
  propsMapper?: (props: Props) => FallbackProps;
};

const nameOf = ({ displayName, name }: { displayName?: string; name: string }) => `WithFeature(${displayName || name})`;

/** The component while the flag is on, its fallback otherwise; an open screen follows the flag. */
export function withFeatureFlag<Props extends object, FallbackProps extends object = Props>(
  Component: ComponentType<Props>,
  {
    flag,
    fallback: Fallback,
    propsMapper = (props) => props as unknown as FallbackProps,
  }: Options<Props, FallbackProps>,
) {
  function WithFeature({ ref, ...rest }: Props & { ref?: Ref<unknown> }) {
    const isOn = useFeatureFlag(flag);
    const props = rest as unknown as Props;
    if (isOn) {
      WithFeature.displayName = nameOf(Component);
      return <Component {...props} {...(ref !== undefined && { ref })} />;
    }
    if (!Fallback) return null;
    WithFeature.displayName = nameOf(Fallback);
    return <Fallback {...propsMapper(props)} />;
  }
  WithFeature.displayName = nameOf(Component);
  return WithFeature;
}

/** One of two functions, chosen at each call. */
export const createFeatureFlagged =
  <Args extends unknown[], Answer>(
    flag: Flag,
    flagOnFn: (...args: Args) => Answer,
    flagOffFn: (...args: Args) => Answer,
  ) =>
  (...args: Args): Answer =>
    (isFeatureFlagEnabled(flag) ? flagOnFn : flagOffFn)(...args);

/** Marks code that goes with its flag; as a decorator it changes nothing. */
export const removeWithFlag =
  (_flagKey: Flag, _comment?: string) =>
  (...decorated: unknown[]): unknown => {
    if (decorated.length === 1) return decorated[0];
    const [, , descriptor] = decorated;
    return decorated.length === 3 && typeof descriptor !== 'number' ? descriptor : undefined;
  };
