import { logger } from '#shared/logger/logger.ts';
import { within } from '#shared/utils/within.ts';
import { findByMark } from '../check-libraries/combined/find-by-mark.ts';
import type { MarksChecker } from './marks-checker.ts';

/** A customer waits for the answer. */
const PATIENCE = 4000;

/** The first of these codes that the marking system still has on sale: nobody has bought its piece, as far as it knows. */
export async function findOnSale(checker: MarksChecker, codes: string[]): Promise<string | undefined> {
  if (codes.length === 0) return undefined;
  try {
    const records = (await within(PATIENCE, checker.checkMarks(codes))) ?? [];
    // The local module knows the blocked codes alone.
    const isOnSale = (code: string) => {
      const record = findByMark(records, code, ({ mark }) => mark);
      return record?.status === 'OK' && record.mode !== 'OFFLINE';
    };
    return codes.find(isOnSale);
  } catch (failure) {
    logger.error('Система маркировки не сказала, проданы ли возвращаемые товары', failure);
    return undefined;
  }
}
