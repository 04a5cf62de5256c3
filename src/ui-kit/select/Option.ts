import type { ReactNode } from 'react';

type Props = { value: string; disabled?: boolean; children?: ReactNode };

/** Declares an option of the select around it; shows nothing by itself. */
export function Option(_props: Props): null {
  return null;
}
