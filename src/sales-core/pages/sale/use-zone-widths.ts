import { useEffect, useState } from 'react';

const NEXT_STEP = { share: 0.293, least: 320, most: 460 };

function widths() {
  const { share, least, most } = NEXT_STEP;
  const next = Math.round(Math.min(most, Math.max(least, window.innerWidth * share)));
  return { next, goods: Math.floor((window.innerWidth - next) / 2) };
}

/** The zones' widths in pixels: goods and receipt share what the next step leaves. */
export function useZoneWidths() {
  const [zones, setZones] = useState(widths);
  useEffect(() => {
    const follow = () => setZones(widths());
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, []);
  return zones;
}
