import { type ElementType, isValidElement, type ReactElement, type ReactNode } from 'react';

const displayName = (type: ElementType | string) =>
  typeof type === 'string' ? undefined : (type as { displayName?: string }).displayName;

/** Tests whether a child is an element of this component, or of one with the same display name. */
export function isOfType(Component: ElementType) {
  const name = displayName(Component);
  return function isMatching(child: ReactNode): child is ReactElement {
    if (!isValidElement(child)) return false;
    return child.type === Component || (Boolean(name) && displayName(child.type) === name);
  };
}
