import { type ComponentProps, type ComponentType, useEffect, useState } from 'react';
import { Loader } from '#ui-kit/index.ts';
import styles from './Later.module.css';

type Views = typeof import('./later-views.ts');

let load: () => Promise<Views>;
/** Tells where they come from. Handed in, for among them are views that show others of them. */
export function offerLaterViews(source: typeof load) {
  load = source;
}

let here: Views | undefined;
let loading: Promise<Views> | undefined;
let tellLoaded: () => void;

/** Settles once all of the application is here. */
export const whenAllLoaded = new Promise<void>((resolve) => {
  tellLoaded = resolve;
});

/** To be called once the first screen stands: from then on the others are there when they are wanted. */
export function loadLaterViews() {
  loading ??= load().then((views) => {
    here = views;
    tellLoaded();
    return views;
  });
  return loading;
}

/** A view that the register's start doesn't wait for. */
export function Later<Name extends keyof Views>({ view, ...props }: { view: Name } & ComponentProps<Views[Name]>) {
  const [views, setViews] = useState(here);
  useEffect(() => {
    if (views) return;
    loadLaterViews().then(setViews, (failure) => {
      setViews(() => {
        throw failure;
      });
    });
  }, [views]);
  const View = views?.[view] as ComponentType<typeof props> | undefined;
  if (View) return <View {...props} />;
  return (
    <div className={styles.awaited}>
      <Loader />
    </div>
  );
}
