import type { ComponentPropsWithRef, ElementType } from 'react';

/** A control's own properties and all those of the element that it draws. */
export type ElementProps<Tag extends ElementType, Own> = Own & { as?: Tag } & Omit<
    ComponentPropsWithRef<Tag>,
    keyof Own | 'as'
  >;
