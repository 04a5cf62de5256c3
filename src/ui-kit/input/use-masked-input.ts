import type { MaskitoOptions } from '@maskito/core';
import { useMaskito } from '@maskito/react';

/** Shapes what can be typed; gives the reference for the text field. The options have to stay the same object. */
export const useMaskedInput = (options: MaskitoOptions) => useMaskito({ options });
