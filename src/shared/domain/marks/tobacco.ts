import { parseISO } from 'date-fns';
import { systemService } from '../../run/system-facts.ts';
import type { EmcInfo } from '../context.ts';
import { Decimal } from '../decimal.ts';
import { MarkType } from '../goods.ts';
import { createMarkParser, createMarkValidator } from './code-text.ts';

const SINGLE_PACK = /^(?<gtin>\d{14})(?<serial>\p{ASCII}{7})(?:(?<mrc>\p{ASCII}{4})(?<key>\p{ASCII}{4})?)?$/u;
const GROUP_PACK = /^01\d{14}21\p{ASCII}{7}(?:8005(?<mrc>\d{6})?.*|93\p{ASCII}{8}(?:240\p{ASCII}{0,30})?)?$/u;

export const validateSingleTobaccoPack = createMarkValidator(SINGLE_PACK);
export const validateGroupTobaccoPack = createMarkValidator(GROUP_PACK);
export const parseSingleTobaccoPack = createMarkParser(SINGLE_PACK);
const parseGroupTobaccoPack = createMarkParser(GROUP_PACK);

/** The digits, 0 to 79, in which a single pack carries its price. */
export const ALPHABET_80 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789!"%&\'*+-./_,:;=<>?';

/** The maximum retail price printed into a tobacco code, in currency units; 0 when it carries none. */
export function getMrc(code: string, markType: MarkType): Decimal {
  if (markType === MarkType.OTP || markType === MarkType.NCP) return new Decimal(0);
  const single = parseSingleTobaccoPack(code);
  if (single) return new Decimal(readBase80(single.groups?.mrc ?? '')).div(100);
  return new Decimal(parseGroupTobaccoPack(code)?.groups?.mrc ?? 0).div(100);
}

function readBase80(text: string): number {
  let value = 0;
  for (const sign of text) {
    const digit = ALPHABET_80.indexOf(sign);
    if (digit < 0) return 0;
    value = value * 80 + digit;
  }
  return value;
}

/** True when a price in currency units is not below the minimum in force. */
export function isValidMrc(mrc: Decimal, { moment, currentEmc, oldEmc }: Partial<EmcInfo>): boolean {
  const inForce = parseISO(moment ?? '') < systemService.now ? [currentEmc] : [currentEmc, oldEmc];
  const prices = inForce.filter((price) => price != null);
  return prices.length === 0 || mrc.times(100).gte(Math.min(...prices));
}
