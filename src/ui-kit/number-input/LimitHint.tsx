/*
 * Floats a short alert at a field, in a layer outside the field's own layout. The same field
 * element serves as the anchor for the position and for finding the container the layer is mounted
 * in.
 */
import { autoUpdate, flip, offset, shift, useFloating } from '@floating-ui/react';
import { clsx } from 'clsx';
import floating from '../floating/Floating.module.css';
import { FloatingLayer } from '../floating/FloatingLayer.tsx';
import { useFloatingPortalContainer } from '../modal/use-floating-portal-container.ts';
import { Text } from '../text/index.ts';
import styles from './LimitHint.module.css';

/** Tells beside the field why it has not taken what was typed. */
export function LimitHint({ field, children }: { field: HTMLElement | null; children: string }) {
  // Sits 6 pixels under the field, flips above it when there is no room, and keeps 4 pixels from
  // the screen's edge. The place is worked out again on scroll and resize while the hint is
  // mounted.
  const { refs, elements, floatingStyles } = useFloating({
    elements: { reference: field },
    // The next field's label begins on the left.
    placement: 'bottom-end',
    strategy: 'fixed',
    middleware: [offset(6), flip(), shift({ padding: 4 })],
    whileElementsMounted: autoUpdate,
  });
  const container = useFloatingPortalContainer(refs.reference, elements.reference, field);
  return (
    <FloatingLayer container={container}>
      <div ref={refs.setFloating} role="alert" className={clsx(floating.floating, styles.hint)} style={floatingStyles}>
        <Text variant="body-s" className={styles.text}>
          {children}
        </Text>
      </div>
    </FloatingLayer>
  );
}
