const weighted = (digits: readonly number[], weights: readonly number[]) =>
  weights.reduce((sum, weight, index) => sum + weight * (digits[index] ?? 0), 0);

const RU_WEIGHTS = [3, 7, 2, 4, 10, 3, 5, 9, 4, 6, 8];
const KZ_WEIGHTS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11];

/** The check digit at `place`, made of the digits before it. */
const hasRussianCheckDigit = (digits: readonly number[], place: number) =>
  (weighted(digits, RU_WEIGHTS.slice(-place)) % 11) % 10 === digits[place];

export function hasRussianCheckDigits(digits: readonly number[]): boolean {
  if (digits.length === 10) return hasRussianCheckDigit(digits, 9);
  return digits.length === 12 && hasRussianCheckDigit(digits, 10) && hasRussianCheckDigit(digits, 11);
}

export function hasKazakhCheckDigit(digits: readonly number[]): boolean {
  if (digits.length !== 12) return false;
  const first = weighted(digits, KZ_WEIGHTS) % 11;
  // A remainder of 10 has no digit: the sum is made again with the weights turned by two.
  const check = first < 10 ? first : weighted(digits, [...KZ_WEIGHTS.slice(2), 1, 2]) % 11;
  return check === digits[11];
}

export const hasLength =
  (...lengths: readonly number[]) =>
  (digits: readonly number[]): boolean =>
    lengths.includes(digits.length);
