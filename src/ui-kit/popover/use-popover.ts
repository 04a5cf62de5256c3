/*
 * Sets up floating-ui for a popover: where it stands, and how clicks, dismissal and its role are
 * handled. The caller owns `open`; a wish to change it only goes out through `onOpenChange`.
 */
import {
  autoUpdate,
  flip,
  offset,
  type Placement,
  type ReferenceType,
  shift,
  useClick,
  useDismiss,
  useFloating,
  useFloatingNodeId,
  useInteractions,
  useRole,
} from '@floating-ui/react';
import { useLayoutEffect } from 'react';

const DEFAULT_PLACEMENT: Placement = 'bottom-end';

export type PopoverOptions = {
  placement?: Placement;
  open: boolean;
  anchorRef?: ReferenceType | null;
  onOpenChange?: (open: boolean) => void;
};

export function usePopover({ placement = DEFAULT_PLACEMENT, open, anchorRef, onOpenChange }: PopoverOptions) {
  const nodeId = useFloatingNodeId();
  // The middleware runs in order, each step on the result of the one before: a gap of 2 pixels,
  // the opposite side if there is no room, then a shift that keeps 4 pixels from the edge.
  const { refs, elements, floatingStyles, context } = useFloating({
    nodeId,
    open,
    placement,
    strategy: 'fixed',
    middleware: [offset(2), flip(), shift({ padding: 4 })],
    whileElementsMounted: autoUpdate,
    onOpenChange: (wished, event, reason) => {
      // The window below reads this to know that the key has been taken.
      if (reason === 'escape-key') event?.preventDefault();
      onOpenChange?.(wished);
    },
  });

  // An anchor from elsewhere is set before the browser paints.
  useLayoutEffect(() => {
    if (anchorRef) refs.setReference(anchorRef);
  }, [anchorRef, refs]);

  const { getReferenceProps, getFloatingProps } = useInteractions([
    useClick(context),
    useDismiss(context),
    useRole(context),
  ]);

  return { nodeId, refs, elements, floatingStyles, context, getReferenceProps, getFloatingProps };
}
