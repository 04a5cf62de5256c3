/*
 * Builds the icon set once, when the module loads, as `Drawing` functions that `Icon` takes as its
 * `data`. The first number given to `line` or `solid`, or the first two given to `picture`, set
 * the box, and the path data is written in the units of that box. `line` and `solid` paint in the
 * text colour, while the content of a `picture` names its own paint, either `currentColor` or
 * colour variables of the page. Path texts and markup kept apart from the set are joined into its
 * entries.
 */
import { type Drawing, line, picture, solid } from './drawing.tsx';

/**
 * Closed outline with a torn lower edge: from (18, 21) it zigzags between y 19.5 and 21 back to x
 * 6. `Precheck` appends its text lines, which works because each starts with an absolute `M`.
 */
const RECEIPT = 'M6 3h12v18l-2-1.5-2 1.5-2-1.5-2 1.5-2-1.5L6 21z';
/**
 * Rounded outline from x 3 to 21 and y 5 to 19. The stripe that `Card24` adds, `M3 10h18`, runs
 * exactly from edge to edge, so both have to change together.
 */
const CARD = 'M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2z';
/**
 * An open path, meant for strokes: the arc of radius 5.5 ends 11 units lower, a half circle, and
 * the arrow head has its tip at (4, 9), where the shaft starts.
 */
const RETURN = 'M4 9h10a5.5 5.5 0 0 1 0 11H8M8 5 4 9l4 4';
/**
 * Circle of radius 10 around (12, 12), made of two half arcs because an arc that ends where it
 * starts is not drawn. It comes first in `solid` paths, whose even-odd fill then cuts the
 * following shapes out of it.
 */
const DISC = 'M12 2a10 10 0 1 1 0 20 10 10 0 0 1 0-20z';
/**
 * Three squares of side 6 and loose marks in the fourth corner. The tiny `h.01` is there for its
 * round caps, which turn it into a dot as wide as the stroke.
 */
const QR = 'M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h2.5v2.5M20 14v2.5M14 20h2.5M20 20h.01';

/**
 * Drawn for a box of 93 by 82 and used at two sizes. In the box of 128 it is scaled by 1.25 to
 * 116.25 by 102.5, and the shift of 6 and 13 centres it: (128 - 116.25) / 2 is about 6, (128 -
 * 102.5) / 2 about 13.
 */
const WARNING = (
  <>
    <path
      d="M46.5 5 88 77H5z"
      fill="var(--color-notice-soft)"
      stroke="var(--color-notice-border)"
      strokeWidth="6"
      strokeLinejoin="round"
    />
    <path d="M46.5 30v22M46.5 64h.01" stroke="var(--color-notice-text)" strokeWidth="7" strokeLinecap="round" />
  </>
);

/**
 * `satisfies` checks each entry yet keeps the exact names, so a misspelt icon fails to compile.
 * Through `Icon` an entry loses its own box to the computed one: `Loader` needs size 84, or
 * another size together with the view box `0 0 84 84`.
 */
export const Icons = {
  ArrowLeft: line(24, 'M20 12H4M11 5l-7 7 7 7'),
  BigWarningSign: picture(93, 82, WARNING),
  WarningSign128: picture(128, 128, <g transform="translate(6 13) scale(1.25)">{WARNING}</g>),
  SuccessSign128: picture(
    128,
    128,
    <>
      <circle cx="64" cy="64" r="60" fill="var(--color-success-soft)" />
      <path
        d="m38 66 18 18 34-38"
        fill="none"
        stroke="var(--color-success-text)"
        strokeWidth="9"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>,
  ),
  CheckSwitch: line(18, 'm5 9.5 2.8 2.8L13 6.5'),
  CloseSwitch: line(18, 'm6 6 6 6M12 6l-6 6'),
  Close: line(24, 'm6 6 12 12M18 6 6 18'),
  Info: line(24, 'M12 3a9 9 0 1 1 0 18 9 9 0 0 1 0-18zM12 11v5M12 7.8h.01'),
  Loader: picture(
    84,
    84,
    <g fill="none" stroke="currentColor" strokeWidth="8" strokeLinecap="round">
      <circle cx="42" cy="42" r="34" opacity="0.18" />
      <path d="M42 8a34 34 0 0 1 34 34" />
    </g>,
  ),
  Search: line(16, 'M7 2.5a4.5 4.5 0 1 1 0 9 4.5 4.5 0 0 1 0-9zM10.3 10.3 14 14', 1.8),
  InfoSign: solid(24, `${DISC}M11 10.5h2V17h-2zM12 6.7a1.3 1.3 0 1 1 0 2.6 1.3 1.3 0 0 1 0-2.6z`),
  Check: line(24, 'm5 12.5 4.7 4.7L19.5 7'),
  Delete: line(24, 'M4 7h16M9 7V4h6v3M6.3 7l1 13h9.4l1-13M10 11v5.5M14 11v5.5'),
  Advance: line(24, 'M12 3v9M8.5 8.5 12 12l3.5-3.5M4 14v5a1.5 1.5 0 0 0 1.5 1.5h13A1.5 1.5 0 0 0 20 19v-5'),
  AlertWarningTriangle: line(16, 'M8 2.3 14.3 13H1.7zM8 6.3v3M8 11.1h.01', 1.6),
  User: line(24, 'M12 4a4 4 0 1 1 0 8 4 4 0 0 1 0-8zM4.5 20.5c.6-3.6 3.5-5.5 7.5-5.5s6.9 1.9 7.5 5.5'),
  QrIllustration: picture(
    60,
    60,
    <path
      d="M6 6h18v18H6zM36 6h18v18H36zM6 36h18v18H6zM13 13h4v4h-4zM43 13h4v4h-4zM13 43h4v4h-4zM36 36h6v6M54 36v8M36 54h6M50 52h4v2"
      fill="none"
      stroke="currentColor"
      strokeWidth="4"
      strokeLinejoin="round"
      strokeLinecap="round"
    />,
  ),
  Precheck: line(24, `${RECEIPT}M9.5 8h5M9.5 12h5`),
  NavigationRight: line(24, 'm9 5 7 7-7 7'),
  NavigationLeft: line(24, 'm15 5-7 7 7 7'),
  MoreActions: solid(
    24,
    'M12 3.5a2 2 0 1 1 0 4 2 2 0 0 1 0-4zM12 10a2 2 0 1 1 0 4 2 2 0 0 1 0-4zM12 16.5a2 2 0 1 1 0 4 2 2 0 0 1 0-4z',
  ),
  LoginLogo: picture(
    64,
    64,
    <>
      <rect width="64" height="64" rx="16" fill="var(--color-accent)" />
      <path
        d="M20 14h24v36l-4-3-4 3-4-3-4 3-4-3-4 3zM27 24h10M27 32h10"
        fill="none"
        stroke="var(--color-text-on-solid)"
        strokeWidth="4"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>,
  ),
  MLabel: line(
    24,
    'M6 3.5h12A2.5 2.5 0 0 1 20.5 6v12a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 18V6A2.5 2.5 0 0 1 6 3.5zM8 16V8.5l4 4.5 4-4.5V16',
  ),
  EmptyBig: picture(
    96,
    96,
    <g fill="none" stroke="currentColor" strokeWidth="4" strokeLinejoin="round" strokeLinecap="round" opacity="0.45">
      <path d="M10 50 24 20h48l14 30v26a5 5 0 0 1-5 5H15a5 5 0 0 1-5-5z" />
      <path d="M10 50h23a15 12 0 0 0 30 0h23" />
    </g>,
  ),

  Close12: line(12, 'm3 3 6 6M9 3 3 9', 1.6),

  Check16: line(16, 'm3.5 8.5 3 3 6-7'),
  Return16: line(16, 'M3 6h6.5a3.7 3.7 0 0 1 0 7.5H5.5M5.8 3 3 6l2.8 3', 1.8),
  ArrowRight16: line(16, 'm6 3.5 4.5 4.5L6 12.5'),

  Check20: line(20, 'm4 10.5 4 4L16 5.5'),
  Close20: line(20, 'm5 5 10 10M15 5 5 15'),
  Copy20: line(
    20,
    'M8.5 7h7A1.5 1.5 0 0 1 17 8.5v7a1.5 1.5 0 0 1-1.5 1.5h-7A1.5 1.5 0 0 1 7 15.5v-7A1.5 1.5 0 0 1 8.5 7zM13 4.5A1.5 1.5 0 0 0 11.5 3h-7A1.5 1.5 0 0 0 3 4.5v7A1.5 1.5 0 0 0 4.5 13',
    1.8,
  ),

  Advance24: line(24, 'M4 7.5A2.5 2.5 0 0 1 6.5 5H17v3M4 7.5V17a3 3 0 0 0 3 3h13V8H5.5M16 14h.01'),
  CancelPrepaid24: line(24, 'M18 11V3H6v18l2-1.5 2 1.5 2-1.5M9.5 7.5h5M9.5 11.5h2M15 15l5 5M20 15l-5 5'),
  Card24: line(24, `${CARD}M3 10h18M7 15h3`),
  CashPayment24: line(24, 'M3 6.5h18v11H3zM12 9.5a2.5 2.5 0 1 1 0 5 2.5 2.5 0 0 1 0-5zM6 12h.01M18 12h.01'),
  CheckFilled24: solid(24, `${DISC}M17.8 8.7 16.4 7.3l-5.7 6-3-3-1.4 1.4 4.5 4.5z`),
  CheckSave24: line(24, 'M18 12V3H6v18l2-1.5 2 1.5M9.5 7.5h5M9.5 11.5h3M13 18l2.8 2.8L21 15.5'),
  CrossFilled24: solid(
    24,
    `${DISC}M8.7 7.3 12 10.6l3.3-3.3 1.4 1.4-3.3 3.3 3.3 3.3-1.4 1.4-3.3-3.3-3.3 3.3-1.4-1.4 3.3-3.3-3.3-3.3z`,
  ),
  Download24: line(24, 'M12 4v11M7 10.5l5 5 5-5M4.5 20h15'),
  GiftCard24: line(24, 'M4.5 11.5h15V20h-15zM3 7.5h18v4H3zM12 7.5V20M12 7.5c-5 0-5.5-4-3-4s3 4 3 4 .5-4 3-4 2 4-3 4'),
  MixedPayment24: line(24, 'M3 4h13v8H3zM9.5 8h.01M8 16h12a1 1 0 0 1 1 1v3H8zM20 8v4M18 10h4'),
  Minus24: line(24, 'M5 12h14'),
  Plus24: line(24, 'M12 5v14M5 12h14'),
  Prepaid24: line(
    24,
    'M18 11V3H6v18l2-1.5 2 1.5M9.5 7.5h5M9.5 11.5h2M17.5 13.5a4 4 0 1 1 0 8 4 4 0 0 1 0-8zM17.5 15.8v1.9l1.3.9',
  ),
  Print24: line(
    24,
    'M7 9V3.5h10V9M7 17H4.5A1.5 1.5 0 0 1 3 15.5v-5A1.5 1.5 0 0 1 4.5 9h15a1.5 1.5 0 0 1 1.5 1.5v5a1.5 1.5 0 0 1-1.5 1.5H17M7 14h10v6.5H7z',
  ),
  Return24: line(24, RETURN),
  QrPayment24: line(24, QR),
  DebtPayment24: line(24, 'M5 3.5h14v17H5zM9 8h6M9 12h6M9 16h2M14.5 16h.5'),
  OpenLink24: line(
    24,
    'M13.5 4H20v6.5M20 4l-9 9M17.5 14v4.5A1.5 1.5 0 0 1 16 20H5.5A1.5 1.5 0 0 1 4 18.5V8a1.5 1.5 0 0 1 1.5-1.5H10',
  ),
  Comment24: line(
    24,
    'M5.5 4h13A1.5 1.5 0 0 1 20 5.5v10a1.5 1.5 0 0 1-1.5 1.5H11l-4.5 4v-4h-1A1.5 1.5 0 0 1 4 15.5v-10A1.5 1.5 0 0 1 5.5 4zM8 8.5h8M8 12.5h5',
  ),
  Sync24: line(24, 'M19.5 10A8 8 0 0 0 5.2 7.5L4 9M4 4.5V9h4.5M4.5 14a8 8 0 0 0 14.3 2.5L20 15M20 19.5V15h-4.5'),
  BurgerMenu24: line(24, 'M4 6h16M4 12h16M4 18h16'),

  GiftCard32: line(
    32,
    'M6 15.5h20V27H6zM4 10h24v5.5H4zM16 10v17M16 10c-6.5 0-7.5-5.5-4-5.5s4 5.5 4 5.5 .5-5.5 4-5.5 2.5 5.5-4 5.5',
  ),
} satisfies Record<string, Drawing>;
