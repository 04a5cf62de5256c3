import type { ReactNode, SVGProps } from 'react';

/** A picture in a box of fixed size that takes the usual drawing properties. */
export type Drawing = (props: SVGProps<SVGSVGElement>) => ReactNode;

export function picture(width: number, height: number, content: ReactNode): Drawing {
  return (props) => (
    // biome-ignore lint/a11y/noSvgWithoutTitle: the icon view gives the role and the name
    <svg width={width} height={height} viewBox={`0 0 ${width} ${height}`} {...props}>
      {content}
    </svg>
  );
}

/** Strokes in the text colour, so that an icon fades with its disabled button. */
export const line = (size: number, path: string, strokeWidth = 2) =>
  picture(
    size,
    size,
    <path
      d={path}
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
    />,
  );

/** Filled shapes in the text colour; what lies inside another shape is cut out. */
export const solid = (size: number, path: string) =>
  picture(size, size, <path d={path} fill="currentColor" fillRule="evenodd" />);
