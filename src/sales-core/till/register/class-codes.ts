import { UzposError } from '#shared/errors/application-exceptions.ts';
import { saleTxt } from '../../texts/sale-txt.ts';

interface Classified {
  readonly name: string;
  /** By this code the tax office of Uzbekistan knows the goods. */
  readonly classCode?: string;
}

/** Names the goods that the fiscal module refuses for want of a right code. `refusal`: what it has said of the codes. */
export function adviceOnClassCodes(goods: readonly Classified[], refusal = ''): string | undefined {
  const [first, ...others] = goods.filter(({ classCode }) => !classCode || refusal.includes(classCode));
  if (!first) return undefined;
  const description = saleTxt(first.classCode ? 'sale.class-code-wrong' : 'sale.class-code-missing');
  return saleTxt('sale.mark-refused', { name: first.name, others: others.length, description });
}

/** What the module has said of the codes, where it refuses a receipt for one. */
export const refusalOfClassCode = (failure: unknown): string | undefined =>
  failure instanceof UzposError && failure.code === 'INCORRECT_CLASSCODE' ? String(failure.cause) : undefined;
