import type { DevtoolsPipe } from './devtools-pipe.ts';
import { type Bounds, setWindowBounds } from './window.ts';

/** What becomes of a window that a page of ours opens. */
export type PopupRoute = { action: 'deny' } | { action: 'allow'; options?: PopupOptions };

export type PopupOptions = {
  /** For a page of ours: the bus channels that it hears. It asks for nothing. */
  channels?: readonly string[];
  /** For a foreign page that its opener names later: runs beside its own scripts, out of their reach. */
  startScript?: string;
  place?: Partial<Bounds>;
  isFullScreen?: boolean;
};

/** Puts a window where its options want it, or else where its opener has asked. */
export async function placePopup(pipe: DevtoolsPipe, targetId: string, asked: string[], options: PopupOptions) {
  const place = { ...askedPlace(asked), ...options.place };
  if (Object.keys(place).length > 0) await setWindowBounds(pipe, targetId, place);
  // Only now: a window fills the display on which it stands.
  if (options.isFullScreen) await setWindowBounds(pipe, targetId, { windowState: 'fullscreen' });
}

function askedPlace(features: string[]): Partial<Bounds> {
  const entries = features.map((feature) => feature.split('='));
  return Object.fromEntries(
    entries.filter(([name]) => name === 'left' || name === 'top').map(([name, value]) => [name, Number(value)]),
  );
}
