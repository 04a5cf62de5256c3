/*
 * Draws an anchor and, while `open` is true, a floating box beside it. The outer component checks
 * that there is an anchor and makes sure of a floating tree; the inner one joins that tree, takes
 * position and handlers from `usePopover` and puts the content into a floating layer.
 */
import {
  FloatingFocusManager,
  FloatingNode,
  FloatingTree,
  useFloatingParentNodeId,
  useMergeRefs,
} from '@floating-ui/react';
import { clsx } from 'clsx';
import { cloneElement, isValidElement, type ReactElement, type ReactNode, type Ref } from 'react';
import { Flex } from '../flex/index.ts';
import floating from '../floating/Floating.module.css';
import { FloatingLayer } from '../floating/FloatingLayer.tsx';
import { useFloatingPortalContainer } from '../modal/use-floating-portal-container.ts';
import { type PopoverOptions, usePopover } from './use-popover.ts';

type AnchorProps = Record<string, unknown> & { ref?: Ref<Element> };

type Props = PopoverOptions & {
  ref?: Ref<Element>;
  /** The anchor, drawn by the popover; or hand over one that stands in the page as `anchorRef`. */
  anchorComponent?: ReactElement;
  /** The focus is held inside the open content. */
  modal?: boolean;
  className?: string;
  dataTestId?: string;
  children: ReactNode;
};

/** Content that floats beside its anchor. It never opens or closes by itself: `open` decides. */
export function Popover(props: Props) {
  // Only `undefined` counts as no anchor: a null `anchorRef` passes, so an element that isn't
  // mounted yet can be handed over.
  if (!isValidElement(props.anchorComponent) && props.anchorRef === undefined) {
    throw new Error('Компонент-якорь должен быть валидным элементом, либо передайте ref на компонент-якорь');
  }
  // A popover inside another floating node joins the tree of that one, which lets floating-ui know
  // them as parent and child.
  const isNested = useFloatingParentNodeId() !== null;
  const node = <PopoverNode {...props} />;
  return isNested ? node : <FloatingTree>{node}</FloatingTree>;
}

/**
 * This stands apart from `Popover` because the node id is taken from the tree in context, so the
 * hook has to run below `FloatingTree`.
 */
function PopoverNode({ ref, anchorComponent, modal = false, className, dataTestId, children, ...options }: Props) {
  const popover = usePopover(options);
  const { refs, elements, context } = popover;
  const anchor = anchorComponent as ReactElement<AnchorProps> | undefined;
  // Cloning with a `ref` replaces the one the anchor came with, so that one is merged in beside
  // the caller's and the positioning's.
  const anchorRef = useMergeRefs([refs.setReference, ref, anchor?.props.ref]);
  const container = useFloatingPortalContainer(
    refs.reference,
    elements.reference,
    anchor && options.anchorRef === null ? undefined : options.anchorRef,
  );
  // The anchor's own props go through `getReferenceProps`, so its handlers run along with those of
  // the popover. Closing unmounts the content, and its state is lost.
  return (
    <FloatingNode id={popover.nodeId}>
      {anchor && cloneElement(anchor, popover.getReferenceProps({ ...anchor.props, ref: anchorRef }))}
      {options.open && (
        <FloatingLayer container={container}>
          <FloatingFocusManager context={context} modal={modal} returnFocus={false}>
            <Flex
              ref={refs.setFloating}
              p={8}
              className={clsx(floating.floating, className)}
              data-test={dataTestId}
              data-focus-lock={container.focusLockGroup}
              style={popover.floatingStyles}
              {...popover.getFloatingProps()}
            >
              {children}
            </Flex>
          </FloatingFocusManager>
        </FloatingLayer>
      )}
    </FloatingNode>
  );
}
