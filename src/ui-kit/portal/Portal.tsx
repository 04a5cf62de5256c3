/*
 * Renders its children into `container`, or into `document.body` when that is null or left out.
 */
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';

type Props = { children: ReactNode; container?: Element | null; portalKey?: string };

export function Portal({ children, container, portalKey }: Props) {
  return createPortal(children, container ?? document.body, portalKey);
}
