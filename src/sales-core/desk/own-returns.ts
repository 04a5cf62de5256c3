import { SOLD } from '#marking/check-libraries/verdict-rules.ts';
import type { MarksChecker } from '#marking/marks-check/marks-checker.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import type { Journal } from '../journal/journal.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

/** The marking system hears of a return hours later, and calls the piece sold until then: here the cashier reads why. */
export function explainOwnReturns(
  checker: MarksChecker,
  journal: Pick<Journal, 'codesOfPiece' | 'takenBack'>,
): MarksChecker {
  async function explain(record: ChzValidationData): Promise<ChzValidationData> {
    if (record.description !== SOLD) return record;
    const isBack = (await journal.takenBack(await journal.codesOfPiece(record.mark))) !== undefined;
    return isBack ? { ...record, description: salePageTxt('code.just-returned') } : record;
  }
  return {
    meta: checker.meta,
    renewPatience: (rest) => checker.renewPatience?.(rest),
    async checkMarks(marks) {
      const records = await checker.checkMarks(marks);
      return records && Promise.all(records.map(explain));
    },
  };
}
