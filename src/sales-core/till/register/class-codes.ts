import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import { UzposError } from '#shared/errors/application-exceptions.ts';
import { saleTxt } from '../../texts/sale-txt.ts';

/** Names the goods for whose codes the fiscal module of Uzbekistan refuses a receipt: it names a wrong code itself. */
export function adviceOnClassCodes({ positions }: FiscalReceiptRecord, failure: unknown): string | undefined {
  if (!(failure instanceof UzposError && failure.code === 'INCORRECT_CLASSCODE')) return undefined;
  const codeOf = ({ positionDetails }: (typeof positions)[number]) => positionDetails?.classCode ?? '';
  const [first, ...others] = positions.filter((position) => String(failure.cause).includes(codeOf(position)));
  if (!first) return undefined;
  const description = saleTxt(codeOf(first) ? 'sale.class-code-wrong' : 'sale.class-code-missing');
  return saleTxt('sale.mark-refused', { name: first.name, others: others.length, description });
}
