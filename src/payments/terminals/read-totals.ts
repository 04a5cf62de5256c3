/** In kopecks, both above zero. */
export interface CardTotals {
  readonly taken: number;
  readonly back: number;
}

/**
 * Each sum on a slip of totals, however the bank words and groups it: "1179.00", "1 179,00" or "1,179.00". Nothing but zeros
 * stands on many slips, and proves nothing.
 */
function sumsOn(slip: string): ReadonlySet<number> {
  const undated = slip.replace(/\d?\d(:\d\d)+|\d\d([./-])\d\d\2\d\d(\d\d)?/g, ' ');
  const sums = undated.matchAll(/(?<![\d.,])(\d{1,3}(?:[ \u00a0\u202f.,]\d{3})+|\d+)[.,](\d\d)(?![\d.,]*\d)/g);
  const found = [...sums].map(([, units = '', rest]) => Number(units.replace(/\D/g, '') + rest));
  return new Set(found.filter(Boolean));
}

/** How slips name money that went back: a guess from those that we have seen, the start of each word is enough. */
const BACK = /ВОЗВРАТ|ОТМЕН|АННУЛИР|REFUND|RETURN|VOID|REVERSAL|QAYTAR|BEKOR/i;

/** The one sum that stands right behind such a word; nothing where there are several, which may be those of kinds of cards. */
function returnedOn(slip: string): number | undefined {
  const firstOfLines = slip.match(/^[^\d\n]*[\d \u00a0\u202f]+([.,]\d+)+/gm) ?? [];
  const told = firstOfLines.filter((line) => BACK.test(line));
  const [returned = told.length > 0 ? 0 : undefined, ...others] = sumsOn(told.join('\n'));
  return others.length === 0 ? returned : undefined;
}

/**
 * Tells whether a terminal that has moved so much may have printed this slip; "all" where payments, returns and what is left
 * stand apart there, and each is right. Some banks tell what is left, some payments and returns apart, where a cancelled
 * payment stands in both, and some may tell payments alone. A form that is missing here, and one too many, makes the cashier
 * compare.
 */
export function createTotalsReader(slip: string): (totals: CardTotals) => 'all' | boolean {
  const sums = sumsOn(slip);
  const isBackTold = BACK.test(slip);
  const returned = returnedOn(slip);
  return ({ taken, back }) => {
    const left = taken - back;
    // What went back all the same was taken off the payments.
    if (returned === 0) return sums.has(left);
    // Payments, returns and what is left stand apart there.
    if (returned !== undefined && sums.has(taken) && sums.has(Math.abs(taken - returned)))
      return back === returned && 'all';
    if (sums.has(Math.abs(left))) return true;
    if (!isBackTold) return sums.has(taken);
    return left === 0 ? sums.has(taken) : [...sums].some((returned) => sums.has(left + returned));
  };
}
