import { FloatingPortal } from '@floating-ui/react';
import type { ReactNode } from 'react';
import type { FloatingContainer } from '../modal/use-floating-portal-container.ts';

type Props = { container: FloatingContainer; children: ReactNode };

/** Draws what floats over the page or over a window; made anew when its anchor moves into another window. */
export function FloatingLayer({ container, children }: Props) {
  return (
    <FloatingPortal key={container.portalKey} root={container.root ?? undefined}>
      {children}
    </FloatingPortal>
  );
}
