/*
 * Gives the legacy icon names their drawings. Some are taken from the shared icon set, others are
 * drawn here from paths, and the makers' buttons show a name as text. The type of allowed names is
 * derived from the table, so adding or removing a key changes what callers may ask for.
 */
import { type Drawing, line, picture, solid } from '../../icons/drawing.tsx';
import { Icons } from '../../icons/Icons.tsx';

const STAR = 'm12 3.2 2.7 5.6 6.1.8-4.5 4.2 1.1 6.1L12 17l-5.4 2.9 1.1-6.1L3.2 9.6l6.1-.8z';
/**
 * Drawn twice: filled for `folder` and as an outline for `tileFolder`, so a change of the path
 * shows in both.
 */
const FOLDER =
  'M3 7.5A1.5 1.5 0 0 1 4.5 6h4.7l2.3 2.5h8A1.5 1.5 0 0 1 21 10v8a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 3 18z';

/** A maker's name on its button. */
const vendor = (name: string) =>
  picture(
    120,
    32,
    <text x="60" y="22" textAnchor="middle" fontSize="18" fontWeight="700" fill="currentColor">
      {name}
    </text>,
  );

/**
 * The outline is the same in both states; `transparent` leaves the star hollow, the border colour
 * fills it.
 */
const favorite = (fill: string) =>
  picture(
    24,
    24,
    <path d={STAR} fill={fill} stroke="var(--color-notice-border)" strokeWidth="2" strokeLinejoin="round" />,
  );

/**
 * `satisfies` checks that the values are drawings but keeps the exact keys; a `Record<string,
 * Drawing>` annotation would widen the name type to any string.
 */
export const LEGACY_ICONS = {
  arrowLeft: Icons.ArrowLeft,
  arrowLeftFull: Icons.ArrowLeft,
  arrowRight: Icons.NavigationRight,
  cash: Icons.CashPayment24,
  check: Icons.Check,
  close: Icons.Close,
  customer: Icons.User,
  edit: line(24, 'M4 20l1-4.5L16.5 4a2.1 2.1 0 0 1 3 3L8.5 19zM14.5 6l3.5 3.5'),
  emptyBig: Icons.EmptyBig,
  favoriteOff: favorite('transparent'),
  favoriteOn: favorite('var(--color-notice-border)'),
  folder: solid(24, FOLDER),
  list: line(24, 'M8.5 6H20M8.5 12H20M8.5 18H20M4 6h.01M4 12h.01M4 18h.01'),
  loaderIcon: Icons.Loader,
  ok: Icons.SuccessSign128,
  qr: Icons.QrIllustration,
  search: line(24, 'M10.5 4a6.5 6.5 0 1 1 0 13 6.5 6.5 0 0 1 0-13zM15.3 15.3 20.5 20.5'),
  tile: line(24, 'M4 4h6.5v6.5H4zM13.5 4H20v6.5h-6.5zM4 13.5h6.5V20H4zM13.5 13.5H20V20h-6.5z'),
  tileFolder: line(24, FOLDER),
  tree: line(24, 'M4 4h6v4H4zM14 10h6v4h-6zM14 17h6v4h-6zM7 8v11h7M7 12h7'),
  warning: Icons.BigWarningSign,
  sberbank: vendor('Сбербанк'),
  inpas: vendor('INPAS'),
  ingenico: vendor('Ingenico'),
  kaspi: vendor('Kaspi'),
  unitodi: vendor('Unitodi'),
  testpinpad: vendor('Test'),
} satisfies Record<string, Drawing>;

export type LegacyIconName = keyof typeof LEGACY_ICONS;
