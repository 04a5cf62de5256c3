import type { ComponentPropsWithRef } from 'react';
import { marksService } from '#shared/domain/marks/service.ts';

type Props = Omit<ComponentPropsWithRef<'span'>, 'children'> & { mark: string };

/** A marking code as people tell codes apart: without its key. */
export function Mark({ mark, ...attributes }: Props) {
  return <span {...attributes}>{marksService.getGtinWithSerial(mark) ?? mark}</span>;
}
