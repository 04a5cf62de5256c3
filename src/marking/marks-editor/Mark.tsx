import type { ComponentPropsWithRef } from 'react';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { markViewsTxt } from '../marks-check/views/texts.ts';

type Props = Omit<ComponentPropsWithRef<'span'>, 'children'> & { mark: string };

/** A marking code as people tell codes apart: without its key. A keg may have none. */
export function Mark({ mark, ...attributes }: Props) {
  const text = mark === NO_CODE ? markViewsTxt('marks-check-status.no-code') : marksService.getGtinWithSerial(mark);
  return <span {...attributes}>{text ?? mark}</span>;
}
