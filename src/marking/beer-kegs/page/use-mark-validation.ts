/*
 * Runs the check of one keg code through the caller's queue and keeps the latest result as React
 * state. A change of any option ends the running check, empties the queue and starts anew;
 * unmounting does the first two. Results arrive through the sendResult callback, possibly several
 * for one check, and the last one stands.
 */
import { useEffect, useState } from 'react';
import type { MarkQueue } from '#receipt/host.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { checkCHZ } from '#shared/page/check-rules.ts';
import { beerKegsTxt } from '../texts.ts';

export type MarkValidation = { mark: string; status: string; chzCheckResult: ChzValidationData };

type Options = {
  /** The caller's own: it is emptied when a check ends. */
  validateQueue: MarkQueue;
  mark: string;
  markType: MarkType;
  packagingType: PackagingType['type'];
  count: number;
  uom: string;
  /** Nobody is asked, and the code counts as checked. */
  skipValidation: boolean;
};

/**
 * Shaped like a real result, so that readers such as verdictOf need no case of their own for a
 * skipped check.
 */
const skipped = (mark: string): MarkValidation => ({
  mark,
  status: 'SUCCESS',
  chzCheckResult: {
    mark,
    status: 'OK',
    description: beerKegsTxt('create-keg.validation-success-message'),
    mode: 'ONLINE',
    source: 'CHZ',
    productInfo: null,
  },
});

/** How the checks of a keg's code stand. */
export function useMarkValidation(options: Options): MarkValidation {
  // Taken apart into single values because the effect compares them one by one: the caller may
  // pass a fresh options object on each render without restarting the check.
  const { validateQueue, mark, markType, packagingType, count, uom, skipValidation } = options;
  // The empty mark says that nothing has been heard yet. After a change of options the former
  // result stays until the next one comes, and its mark tells which code it speaks of.
  const [result, setResult] = useState<MarkValidation>({
    mark: '',
    status: 'INITIAL',
    chzCheckResult: { mark, status: 'INITIAL' },
  });

  useEffect(() => {
    // Belongs to this run of the effect alone. The cleanup turns it off, so a late answer about
    // the former code can't overwrite the result of the new one.
    let isCurrent = true;
    if (skipValidation) setResult(skipped(mark));
    else {
      const packaging = { type: packagingType, isFractional: true };
      const entry = { mark, uom, checkCHZ: checkCHZ(markType, packaging), quantity: new Decimal(count) };
      const checking = validateQueue.addMarks({
        marks: [entry],
        isRefund: false,
        sendResult(code, status, chzCheckResult) {
          if (isCurrent) setResult({ mark: code, status, chzCheckResult });
        },
      });
      runInBackground(checking, 'Код кеги не проверен');
    }
    return () => {
      isCurrent = false;
      runInBackground(validateQueue.clean(), 'Очередь проверки кеги не очищена');
    };
  }, [validateQueue, mark, markType, packagingType, count, uom, skipValidation]);

  return result;
}
