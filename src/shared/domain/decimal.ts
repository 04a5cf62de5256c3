import Big from 'big.js';

/** The system's exact decimal: a constructor of its own, so that no other code changes its rounding. */
export const Decimal = Big();
export type Decimal = Big;

Decimal.DP = 20;
Decimal.RM = 1; // half up, away from zero

/** What can be read as an exact decimal. Numbers never pass a border this way: their texts do. */
export type DecimalSource = Decimal | string | number;
